import { type CoreService, coreServiceKey } from '../CoreService'
import type ZelPlayerUI from '../ZelPlayerUI.vue'

/** The services inside of a player, for tests of what no host and no film can cause, such as an advertisement. */
export function coreOf(player: InstanceType<typeof ZelPlayerUI>): CoreService {
  const { provides } = player.$ as unknown as { provides: Record<symbol, CoreService> }
  return provides[coreServiceKey as symbol]!
}
