/** Of the agent, which the operator counts apart from the player. */
export const agentVersion = '1.4.0'
