/**
 * Values that both processes share. They are stored in local databases and exchanged with the platform, so a
 * text never changes, not even in case.
 */
export * from './account'
export * from './content'
export * from './download'
export * from './lists'
export * from './playback'
