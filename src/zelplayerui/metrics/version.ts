/** Version of the metrics agent, which the operator counts apart from the player's. */
export const agentVersion = '1.4.0'
