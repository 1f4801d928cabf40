/**
 * The port is text, as it is cut from an address.
 */
export function operatorPort(home: string): string | undefined
