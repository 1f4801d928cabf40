import { CsaLevel } from '../enumerations'
import type { ConfigStore } from './ConfigStore'
import type { ContentDataStore } from './ContentDataStore'
import { Observable } from './Observable'

const SHOWN_FOR = 5000

/** Shows the age from which a title may be seen, before it begins. */
export class CsaPanelService extends Observable {
  /** What the badge shows now. */
  level: CsaLevel | undefined = undefined
  private timer: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(
    private readonly contentStore: ContentDataStore,
    private readonly configStore: ConfigStore,
  ) {
    super()
  }

  /** Goes on at once when there is nothing to show. */
  checkCsa(goOn: () => void): void {
    this.dismiss()
    const { csa = CsaLevel.ALL } = this.contentStore.content ?? {}
    const isRated = csa !== CsaLevel.ALL && csa in CsaLevel
    if (!this.configStore.csaPanelEnabled || !isRated) return goOn()
    this.level = csa
    this.timer = setTimeout(() => {
      this.dismiss()
      goOn()
    }, SHOWN_FOR)
  }

  /** What waits for the badge never happens. */
  dismiss(): void {
    clearTimeout(this.timer)
    this.level = undefined
  }
}
