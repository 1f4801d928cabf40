/** The operator's own small package for applications that play his films. */
export * from './countries'
export * from './operator'
export * from './stream'
export * from './terminal'
export * from './time'
