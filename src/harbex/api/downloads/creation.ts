/*
 * Reads manifests and begins or continues downloads on behalf of a window. `create` puts the
 * manifest into the memory of the `manifestController`, and `start` refuses an id that it does not
 * find there, so the two are called in that order; `resume` goes straight to the
 * `downloadsController`. Arguments arrive as `unknown` and are converted before use, and failures
 * of reading, starting or resuming leave as a `LibraryFailure` with the cause attached.
 */
import { isDiskFull } from '@/patiently'
import { appSettings } from '../../appSettings'
import { fetchManifest } from '../../controllers/fetch-manifest'
import type { KnownManifest } from '../../controllers/ManifestController'
import { LibraryFailure } from '../../LibraryFailure'
import type { ManifestObject } from '../../parser/records'
import { canCreateManifest } from '../../storage/files'
import { isDownloadId } from '../../storage/folders'
import { FRAGMENT_ERRORS } from '../../constants'
import { getInvalidDiff, translationErrors } from '../../translation'
import { toId, toRepresentations, toText } from './arguments'
import type { Call, Engine } from './Engine'

const { downloads, manifests } = translationErrors

/** Reads a manifest and keeps it in memory under the download's id. Nothing is written. */
export async function create(
  { http, manifestController }: Engine,
  _call: Call,
  address: unknown,
  customId: unknown,
  text: unknown,
): Promise<ManifestObject> {
  const url = toText(address) ?? ''
  // Undefined, null and the empty text mean that no id was chosen. The number 0 is a choice and
  // becomes "0".
  const id = customId === undefined || customId === null || customId === '' ? undefined : checkedId(customId)
  let manifest: KnownManifest
  try {
    // The address is fetched only if no manifest text came along; an empty text counts as none.
    manifest = await manifestController.readManifest(
      toText(text) ?? (await fetchManifest(url, http)),
      url,
      id,
    )
  } catch (cause) {
    throw new LibraryFailure(manifests.LOADING_FAILED, url, cause)
  }
  if (id !== undefined) {
    // Checked before the manifest is cached, so that an id whose folder is taken never gets as far
    // as `cacheManifest`.
    const findings = await canCreateManifest(id)
    if (findings.some(Boolean)) throw new LibraryFailure(manifests.FOLDER_ALREADY_EXISTS, id, findings)
  }
  manifestController.cacheManifest(manifest)
  return manifest.info
}

function checkedId(customId: unknown): string {
  const id = toId(customId)
  const { customManifestIdFolderRegex: pattern, ...settings } = appSettings.getSettings()
  // The id has to satisfy both the pattern from the settings and the storage's own rule, as it
  // will name folders.
  if (pattern.test(id) && isDownloadId(id)) return id
  throw new LibraryFailure(
    manifests.INVALID_ID,
    getInvalidDiff(
      id,
      pattern,
      settings.openingTagForInvalidCustomManifestIdCharacter,
      settings.closingTagForInvalidCustomManifestIdCharacter,
    ),
  )
}

/** Begins a download that was never started; `resume` continues any other. */
export async function start(
  { manifestController, offlineController, downloadsController }: Engine,
  _call: Call,
  manifestId: unknown,
  representations: unknown,
  downloadFolder: unknown,
): Promise<void> {
  const id = toId(manifestId)
  const parent = toText(downloadFolder)
  if (!manifestController.getManifestById(id)) throw new LibraryFailure(manifests.NOT_FOUND, id)
  const [settingsFinding, ownFinding] = await canCreateManifest(id, parent)
  // A settings folder without `manifest.json` is no obstacle: it holds the licence, which is obtained before the start.
  if (ownFinding || (settingsFinding && (await offlineController.getManifestDataFile(id)))) {
    throw new LibraryFailure(manifests.FOLDER_ALREADY_EXISTS, id, [settingsFinding, ownFinding])
  }
  if (downloadsController.isRunning(id)) throw new LibraryFailure(downloads.ALREADY_STARTED, id)
  await downloadsController.start(id, toRepresentations(representations), parent).catch((cause: unknown) => {
    throw new LibraryFailure(downloads._GENERAL, undefined, diskFullOr(cause))
  })
}

export async function resume(
  { downloadsController }: Engine,
  _call: Call,
  manifestId: unknown,
  representations: unknown,
): Promise<void> {
  const id = toId(manifestId)
  await downloadsController.resume(id, toRepresentations(representations)).catch((cause: unknown) => {
    // A `LibraryFailure` already tells the window what went wrong and passes unchanged, unless a
    // full disk caused it: then it is wrapped anew, with the disk error as its cause.
    if (cause instanceof LibraryFailure && !isDiskFull(cause.cause)) throw cause
    throw new LibraryFailure(downloads.RESUMING_FAILED, id, diskFullOr(cause))
  })
}

/** The window looks for `NO_SPACE_LEFT_ERROR` to tell the user to make room. */
function diskFullOr(cause: unknown): unknown {
  // The disk error may be the failure itself or sit one level down, as the `cause` of an error
  // that wraps it. Deeper levels are not searched.
  const isFull = isDiskFull(cause) || (cause instanceof Error && isDiskFull(cause.cause))
  return isFull ? FRAGMENT_ERRORS.NO_SPACE_LEFT_ERROR : cause
}
