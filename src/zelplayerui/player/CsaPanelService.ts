import { CsaLevel } from '../enumerations'
import type { ConfigStore } from './ConfigStore'
import type { ContentDataStore } from './ContentDataStore'
import { Observable } from './Observable'

const SHOWN_FOR = 5000

/** The ratings that are shown; a host may give any other value. */
const SHOWN: unknown[] = [CsaLevel.CSA10, CsaLevel.CSA12, CsaLevel.CSA16, CsaLevel.CSA18]

/** Shows the age from which a title may be seen, before it begins. */
export class CsaPanelService extends Observable {
  /** The rating that shows now. */
  level: CsaLevel | undefined = undefined
  private timer: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(
    private readonly contentStore: ContentDataStore,
    private readonly configStore: ConfigStore,
  ) {
    super()
  }

  /** Calls `goOn` after the rating has been shown, or at once when there is none. */
  checkCsa(goOn: () => void): void {
    this.dismiss()
    const csa = this.contentStore.content?.csa
    if (!this.configStore.csaPanelEnabled || !SHOWN.includes(csa)) return goOn()
    this.level = csa
    this.timer = setTimeout(() => {
      this.dismiss()
      goOn()
    }, SHOWN_FOR)
  }

  /** Hides the rating; the `goOn` that waits for its end is never called. */
  dismiss(): void {
    clearTimeout(this.timer)
    this.level = undefined
  }
}
