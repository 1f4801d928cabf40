/** Measures playbacks for the operator. Loaded only for a host that wants it. */
export { KARDOAgent } from './KARDOAgent'
export { PlayerType } from './enumerations'
