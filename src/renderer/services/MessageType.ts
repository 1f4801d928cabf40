/**
 * Gives the kinds of message as strings and as their union type.
 */
export const MessageType = {
  Error: 'ERROR',
  Warning: 'WARNING',
  Info: 'INFO',
  Success: 'SUCCESS',
} as const
export type MessageType = (typeof MessageType)[keyof typeof MessageType]
