/**
 * The port stays text, as matched in the configuration's addresses.
 */
export function localOperator(home: string): { port: string; scheme: string } | undefined
