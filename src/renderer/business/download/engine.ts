/*
 * Connects this window to the download engine through the remote port, and hands on only the
 * `downloads` part of its interface.
 */
import { init, type HarbexFrontEnd } from '@/harbex/api/HarbexFrontEnd'
import { PersistentLicensePlugin } from '@/lib/PersistentLicensePlugin'
import { enginePort } from '@/renderer/business/remote/RemoteService'

export type EngineDownloads = HarbexFrontEnd['downloads']

/** The window's half of the download engine. */
export function engineDownloads(): EngineDownloads {
  return init(enginePort(), PersistentLicensePlugin).downloads
}
