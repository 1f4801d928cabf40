/** Download information, play sessions, licences, service certificate and the media host. */
import type { OwnedFilm } from '../catalogue/customer-library'
import { customerLibrary, ordersOfVideo } from '../catalogue/customer-library'
import { answerLicence, answerMedia, serviceCertificate } from '../media'
import type { LicencePolicy } from '../media'
import type { Answer } from '../http/answer'
import { bytes, json, nothing, Refusal } from '../http/answer'
import type { Call } from '../http/call'
import type { Route } from '../http/router'
import { route } from '../http/router'
import type { Operator } from '../operator'
import { customerOf, servedCustomerOf } from './customer'
import { filmNumber, mediaFile, titleInFolder } from './media-files'
import { refusal } from './refusals'

/**
 * Leads an application from an ordered video to its playable files. `downloadInformation` checks
 * the order and answers with the manifest's address and a media id; the licence routes turn that
 * id back into the video and let `policyFor` decide how long it may be watched. The media route
 * finds the sample title behind the folder and sends its files whole or in part. Play sessions are
 * opened with the download information and closed by a request of their own; they live in the
 * operator's memory.
 */
const day = 86_400_000
/** A purchase's licence, which the application renews when 30 days are left. */
const purchaseLicence = 42 * day

/**
 * Lowest first: qualities are compared by their place in this list.
 */
const qualities = ['SD', 'HD', '4K']

export function playbackService(operator: Operator): Route[] {
  const licences = '/licence/v1/auth/accountToken/widevine'
  return [
    route('GET', '/playback/v2/auth/accountToken/videos/:video/movie', (call, { video }) =>
      downloadInformation(operator, call, video),
    ),

    route('DELETE', '/playback/v2/videos/:session', (_call, { session }) => {
      if (!/^PS\d+$/.test(session)) throw refusal('notFound', `${session} is no play session`)
      // Closing a closed or forgotten session succeeds, too: the application repeats the request until it does.
      if (session in operator.memory.data.playSessions.open)
        operator.memory.change(({ playSessions }) => delete playSessions.open[session])
      return nothing()
    }),

    route('POST', `${licences}/:media`, (call, { media }) => licence(operator, call, media, false)),
    route('POST', `${licences}/:media/permanent`, (call, { media }) => licence(operator, call, media, true)),

    route('GET', '/drm/certificate', () => bytes(serviceCertificate, 'application/octet-stream')),

    route('GET', '/media/:folder/*file', async (call, { folder, file }) => {
      const title = titleInFolder(operator.memory, folder)
      const found = await answerMedia(title, file)
      if (!found) throw refusal('notFound', `no file ${file} in ${folder}`)
      // When another sample title comes to stand behind the folder, the tag changes with it. A
      // download resumed with `If-Range` then gets the whole new file instead of a part that would
      // not fit.
      const headers = { 'Accept-Ranges': 'bytes', ETag: `"${title}-${found.body.length}"` }
      return rangeOf(call, bytes(found.body, found.contentType, headers))
    }),
  ]
}

function downloadInformation(operator: Operator, call: Call, video: string): Answer {
  const { memory, scenarios, address } = operator
  const account = servedCustomerOf(operator, call)
  const query = call.address.searchParams
  const usage = query.get('usage')
  // A missing or unknown quality becomes -1, which is refused below.
  const quality = qualities.indexOf(query.get('quality') ?? '')

  if (query.get('terminalModel') !== 'PC_WIN')
    throw refusal('notForThisTerminal', 'terminalModel must be PC_WIN')
  if (!query.get('terminalId')?.endsWith(`-${account.householdId}`)) {
    throw refusal('userNotFound', `no terminal of ${account.householdId}`)
  }
  if (quality < 0 || (usage !== 'DOWNLOAD' && usage !== 'PERMANENT_DOWNLOAD')) {
    throw refusal('wrongParameter', `usage ${usage}, quality ${query.get('quality')}`)
  }

  const owned = ordersOfVideo(customerLibrary(account, memory, scenarios), video)
  // A purchase goes before a rental of the same video. Otherwise a customer with both could be
  // refused the permanent download that his purchase allows.
  const right = owned.find(({ order }) => order.usage === 'SELL') ?? owned[0]
  if (!right) throw refusal('invalidTicket', `${account.displayName} has no valid order of ${video}`)
  // Compared with `false` because an order without a list of terminals gives undefined and is
  // valid for all of them.
  if (right.order.terminals?.includes('PC_WIN') === false)
    throw refusal('notForThisTerminal', 'for the decoder only')
  if (usage === 'PERMANENT_DOWNLOAD' && right.order.usage === 'RENT')
    throw refusal('noPermanentRental', video)
  // Any of the orders may supply the quality, not just `right`: with a purchase in SD and a rental
  // in HD, a request for HD passes.
  if (!owned.some(({ order }) => qualities.indexOf(order.quality) >= quality)) {
    throw refusal('noMediaFile', `${video} was ordered in a lower quality`)
  }

  const { folder, mediaId, clear } = mediaFile(memory, right.film)
  const path = `${mediaId}${usage === 'PERMANENT_DOWNLOAD' ? '/permanent' : ''}`
  return json({
    streamUrl: `${address()}/media/${folder}/manifest.mpd`,
    mediaId,
    sessionId: scenarios.now.playSessions
      ? openPlaySession(operator, account.householdId, video, usage)
      : null,
    protectionData: clear
      ? []
      : [
          {
            keySystem: 'com.microsoft.playready',
            schemeIdUri: 'urn:uuid:9a04f079-9840-4286-ab92-e65be0885f95',
            laUrl: `/playready/${path}`,
          },
          {
            keySystem: 'com.widevine.alpha',
            schemeIdUri: 'urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed',
            laUrl: `/widevine/${path}`,
          },
        ],
  })
}

function openPlaySession({ memory }: Operator, household: string, video: string, usage: string): string {
  // Closing a session leaves `last` as it is, so a number is not given out again while the memory
  // lasts.
  const id = `PS${memory.data.playSessions.last + 1}`
  memory.change(({ playSessions }) => {
    playSessions.last += 1
    playSessions.open[id] = { household, video, usage }
  })
  return id
}

function licence(operator: Operator, call: Call, media: string, permanent: boolean): Answer {
  const account = customerOf(operator, call)
  const shelves = customerLibrary(account, operator.memory, operator.scenarios)
  // `M1007-2` leads to 7 and so to `V7`: the suffix of a file provided anew makes no difference to
  // the right to watch it.
  const owned = ordersOfVideo(shelves, `V${filmNumber(media)}`)
  const { status, contentType, body } = answerLicence(call.body, policyFor(operator, owned, permanent))
  const answer = { ...bytes(body, contentType), status }
  // A refused licence is thrown with its complete answer, so that status and body still reach the
  // application as `answerLicence` made them.
  if (status >= 400) throw new Refusal(answer, Buffer.from(body).toString())
  return answer
}

function policyFor({ scenarios }: Operator, owned: readonly OwnedFilm[], permanent: boolean): LicencePolicy {
  // A licence set in the scenarios overrides the orders altogether. Only `lasts` needs converting,
  // from a number of seconds to a moment counted from now.
  const asked = scenarios.now.licence
  if (asked)
    return asked.type === 'lasts' ? { type: 'usable', until: Date.now() + asked.seconds * 1000 } : asked

  if (owned.some(({ order }) => order.usage === 'SELL')) {
    return { type: 'usable', until: permanent ? null : Date.now() + purchaseLicence }
  }
  // Only rentals are left here. Those without an end date drop out, and the check for an empty
  // list must precede `Math.max`, which would give -Infinity. Of several rentals the one that ends
  // last counts.
  const ends = owned.flatMap(({ order }) => order.maxWatchingDate ?? [])
  if (permanent || !ends.length)
    return { type: 'refused', status: 400, code: 2355, message: 'Invalid ticket' }
  return { type: 'usable', until: Math.max(...ends) }
}

/**
 * The part of a file that `Range: bytes=A-B` asks for. The whole file without that header, or when `If-Range` names
 * another version.
 */
function rangeOf(call: Call, whole: Answer): Answer {
  // Without `If-Range` the tag is compared with itself, so the range is honoured.
  if ((call.headers['if-range'] ?? whole.headers['ETag']) !== whole.headers['ETag']) return whole
  // Other forms, such as `bytes=-500` or several ranges, don't match and get the whole file.
  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(call.headers.range ?? '') ?? []
  if (first === undefined) return whole
  const size = whole.body.length
  const start = Number(first)
  // Both ends are inclusive. Of 1000 bytes, `bytes=900-` and `bytes=900-5000` both give 900 to
  // 999, hence the `end + 1` for `subarray`; `bytes=1000-` starts behind the end and gets status
  // 416.
  const end = Math.min(last ? Number(last) : size - 1, size - 1)
  if (start > end)
    return { status: 416, headers: { 'Content-Range': `bytes */${size}` }, body: new Uint8Array() }
  return {
    status: 206,
    headers: { ...whole.headers, 'Content-Range': `bytes ${start}-${end}/${size}` },
    body: whole.body.subarray(start, end + 1),
  }
}
