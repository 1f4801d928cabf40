import type { DownloadsController } from '../../controllers/DownloadsController'
import type { ManifestController } from '../../controllers/ManifestController'
import type { OfflineController } from '../../controllers/OfflineController'
import type { Push } from '../../controllers/Subscriber'
import type { SubscribersController } from '../../controllers/SubscribersController'
import type { HttpClient } from '../../platform'

/** What the operations of the back end work with. */
export interface Engine {
  readonly http: HttpClient
  readonly manifestController: ManifestController
  readonly offlineController: OfflineController
  readonly downloadsController: DownloadsController
  readonly subscribersController: SubscribersController
  /** Address of a download's folder on the fragment server, with a slash at its end, once the server listens. */
  getOfflinePath(id: string): Promise<string>
  readonly processSubscriber: Push
}

/** A request, seen from the operation that answers it. */
export interface Call {
  readonly windowId: number
  /** Set by the operation that makes subscribers; the window binds its callbacks to them. */
  subscribersId?: string[]
}
