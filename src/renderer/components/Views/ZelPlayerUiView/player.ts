import type ZelPlayerUI from '@/zelplayerui'

/** The player component, as its host operates it. */
export type Player = InstanceType<typeof ZelPlayerUI>
