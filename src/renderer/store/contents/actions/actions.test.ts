/*
 * Checks the rules behind the content actions with hand-made contexts in place of a store: the
 * wording of download errors, the question for a missing folder, the identity of a downloaded
 * file, the turns of work on one video, the patience with failing downloads and the sorting of a
 * backup. The contexts hold little more than what the tested path reads. Some modules remember
 * things between calls, such as when the user was last asked or what has failed, so the order of
 * calls inside a test matters.
 */
import { expect, test, vi } from 'vitest'
import { CommercializationUsage, type OfflineStatus } from '@/constants'
import { Session } from '@/renderer/model/authentication/Session'
import { Video } from '@/renderer/model/contents/Video'
import { DownloadError } from '@/renderer/model/error/DownloadError'
import { VodError } from '@/renderer/model/error/VodError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { DiskService } from '@/renderer/utils/DiskService'
import { expectLines } from '@/testing/expected-lines'
import { afterDownload, planBackup } from '../backup-rules'
import { downloadErrorText, parseDownloadError } from './errors'
import { compareFileInfos } from './file-identity'
import { checkDownloadFolder } from './folders'
import { pauseActions } from './pause'
import { noteFailure, transfers } from './troubles'
import { inTurn, isUnderWay } from './under-way'

vi.stubGlobal('window', {})
expectLines('[Contents]')

/**
 * The angle brackets in the title show whether it is escaped before it goes into markup.
 */
const film = Object.assign(new Video('v1', 'Le <phare>'), {
  commercializationUsage: CommercializationUsage.Sell,
})
const refused = (code: number, apiCode?: number) => new DownloadError({ code: code as 107, apiCode })

test.each([
  ['a copy that another computer has', refused(107), true, 'Le &lt;phare&gt; a déjà été téléchargée'],
  ['a purchase on too many devices', refused(107), false, 'téléchargée sur vos autres équipements'],
  ['a ticket that is not valid', refused(112, 2355), false, '( code : 2355 )'],
  ['a failure of the engine', refused(105), false, 'Si le problème persiste'],
  ['a plain error', new Error('Manifest URL not available'), false, 'Le &lt;phare&gt; a échoué'],
  ['a country without the service', new VodError({ code: 700 }), false, 'Union Européenne'],
  ['a platform that fails', new VodError({ code: 2302, apiCode: 2302 }), false, '( code : 2302 )'],
])('%s is explained', (_, error, permanent, text) => {
  expect(downloadErrorText(error, film, permanent)).toContain(text)
})

test('who has no download folder any more is asked for one once, and again when he wishes for another film', async () => {
  const disks = DiskService.getInstance()
  const isThere = vi.spyOn(disks, 'exists').mockReturnValue(false)
  const choose = vi.spyOn(disks, 'openFolderSelectionDialog').mockResolvedValue(undefined)
  const canWrite = vi.spyOn(disks, 'canWrite').mockReturnValue(true)
  const tell = vi.spyOn(MessageOverlayService.getInstance(), 'alert').mockResolvedValue()
  const context = { rootState: { Authentication: { session: new Session() } }, commit: vi.fn() }
  const check = (wishedAt: number) => checkDownloadFolder(context as never, '/media/disk', wishedAt)
  const told = () => tell.mock.calls.splice(0).map(([{ content, errorType }]) => [errorType, content])

  // Three wishes at once share one question. `map` also passes index and array, which `check`
  // ignores.
  const wishes = await Promise.allSettled([1, 2, 3].map(check))
  expect(wishes.map(({ status }) => status)).toEqual(['rejected', 'rejected', 'rejected'])
  // The times 1 to 4 lie long before the answer to the question, so this wish counts as already
  // answered and is refused without asking again.
  await expect(check(4)).rejects.toThrow()
  expect(told()).toEqual([
    [undefined, expect.stringContaining("n'a pas été trouvé")],
    [118, expect.stringContaining('commenceront dès que')],
  ])

  vi.useFakeTimers()
  vi.spyOn(disks, 'hasReturned').mockResolvedValueOnce(false).mockResolvedValue(true)
  // This message is never closed, so the check can only end because the disk is back:
  // `hasReturned` says no first and yes from the second time on.
  tell.mockReturnValueOnce(new Promise(() => {}))
  const whileNobodyAnswers = check(Date.now() + 1)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await whileNobodyAnswers).toBe('/media/disk')
  vi.useRealTimers()
  // Forgets earlier commits, so that the one expected below belongs to the newly chosen folder.
  context.commit.mockClear()

  choose.mockResolvedValue('/home/films')
  expect(await check(Date.now() + 1)).toBe('/home/films')
  expect(context.commit.mock.calls).toEqual([['Parameters/setDownloadFolder', '/home/films', { root: true }]])

  isThere.mockReturnValue(true)
  // The folder is there again, but neither it nor a chosen one can be written to: this has a
  // message of its own, and an old wish again causes no second one.
  canWrite.mockReturnValue(false)
  told()
  await expect(check(Date.now() + 1000)).rejects.toThrow()
  await expect(check(5)).rejects.toThrow()
  expect(told()).toEqual([[117, expect.stringContaining('choisir un autre répertoire')]])
})

test.each([
  [700, 1],
  [701, 0],
])('refusal %d takes the user for abroad %d times, once he has read it', async (code, times) => {
  let close = () => {}
  const open = new Promise<void>((resolve) => (close = resolve))
  vi.spyOn(MessageOverlayService.getInstance(), 'alert').mockReturnValue(open)
  const context = { commit: vi.fn() }
  const refusal = new VodError({ code })

  // The failure is thrown while the message is still open; the commit may only follow its closing.
  expect(() => parseDownloadError(refusal, context, film, false)).toThrow(refusal)
  expect(context.commit).not.toHaveBeenCalled()
  close()
  // A timer fires after the pending promise callbacks, so the `then` behind the message has run by
  // now.
  await new Promise((resolve) => setTimeout(resolve))
  expect(context.commit).toHaveBeenCalledTimes(times)
})

test.each([
  [
    'its name',
    { mediaId: 'a', url: 'https://x/1/m.mpd' },
    { mediaId: 'b', manifestUrl: 'https://x/1/m.mpd' },
    false,
  ],
  [
    'its folder',
    { url: 'https://new/t2/film/m.mpd?s=2' },
    { mediaId: 'b', manifestUrl: 'http://old/film/m.mpd' },
    true,
  ],
  [
    'another folder',
    { url: 'https://x/film2/m.mpd' },
    { mediaId: '', manifestUrl: 'https://x/film/m.mpd' },
    false,
  ],
  [
    'nothing, so it counts as the same',
    { url: 'https://x/film/m.mpd' },
    { mediaId: '', manifestUrl: '' },
    true,
  ],
])('the downloaded file is known by %s', (_, offered, offline, isSame) => {
  // A media name on both sides decides alone: 'a' and 'b' differ though the address is equal.
  // Otherwise the folder counts: `/t2/film/` on a new host with a query still matches `/film/`,
  // while `film2` does not match `film`.
  expect(compareFileInfos(offered, offline)).toBe(isSame)
})

test('what is done with one video waits for its turn, also after a failure', async () => {
  const done: string[] = []
  const step =
    (name: string, fails = false) =>
    async () => {
      await Promise.resolve()
      done.push(name)
      if (fails) throw new Error(name)
    }
  const first = inTurn('v1', step('start', true))
  const second = inTurn('v1', step('remove'))
  // Another video does not wait: this ends while 'v1' is still under way.
  await inTurn('v2', step('other'))
  expect(isUnderWay('v1')).toBe(true)
  await expect(first).rejects.toThrow('start')
  await second
  expect(done.indexOf('remove')).toBeGreaterThan(done.indexOf('start'))
  // Leaves one more microtask for the mark to be taken away after the last step has settled.
  await Promise.resolve()
  expect([isUnderWay('v1'), isUnderWay('v2')]).toEqual([false, false])
})

test('a network that comes back before the user has signed in does not take the marks of his downloads', async () => {
  const commit = vi.fn()
  const getters = { getResumableOfflineVideos: [Object.assign(new Video('v1'), { resumeFlag: true })] }
  const rootGetters = { 'Authentication/authenticated': false }
  // The flag is what tells a later resume which downloads to take up; cleared now, they would stay
  // paused after the sign-in.
  await pauseActions.resumeFlagged({ getters, rootGetters, commit } as never)
  expect(commit).not.toHaveBeenCalled()
})

test('a film whose host withholds a part waits while another runs that gets none either, and ends when it is alone', () => {
  vi.useFakeTimers()
  const running = [new Video('v1'), new Video('v2')]
  // The getters hold this very array, so `running.pop()` below changes what `noteFailure` sees.
  const getters = { getQueuedVideos: [], getCreatingOrCreatedVideos: [], getDownloadStartedVideos: running }
  const failTenTimes = () =>
    Array.from({ length: 10 }, () => {
      vi.advanceTimersByTime(60_000)
      return noteFailure({ getters, dispatch: vi.fn() } as never, transfers, 'v1', { verdict: 'withheld' })
    })
  // No transfer was noted for 'v2' either, so nothing shows that the host serves others while it
  // refuses 'v1'.
  expect(failTenTimes()).not.toContain('given up')
  running.pop()
  expect(failTenTimes()).toContain('given up')
  vi.useRealTimers()
})

test('a backup takes each video as it finds it, and leaves copies and downloaded rentals alone', () => {
  const video = (id: string, status: OfflineStatus, fields: Partial<Video> = {}, offline = {}) => {
    const made = Object.assign(new Video(id), { commercializationUsage: CommercializationUsage.Sell }, fields)
    Object.assign(made.offline, { status }, offline)
    return made
  }
  const rental = { commercializationUsage: CommercializationUsage.Rent }
  // The groups are treated differently afterwards: `backupVideos` lets `running` go on, downloads
  // `failed` again, moves `finished`, and downloads `missing` with `permanent`.
  const plan = planBackup([
    video('running', 'STARTED'),
    video('paused', 'STOPPED'),
    video('failed', 'ERROR', {}, { id: 'd1' }),
    video('failed copy', 'ERROR', {}, { id: 'd2', isDigitalCopy: true }),
    video('finished', 'FINISHED'),
    video('missing', 'UNKNOWN'),
    video('saved', 'FINISHED', {}, { backupStatus: 'DONE' }),
    video('rented', 'FINISHED', rental),
    video('rented episode', 'UNKNOWN', rental),
  ])
  const names = Object.entries(plan).map(([group, videos]) => [group, videos.map(({ id }: Video) => id)])
  // 'failed copy' was already a permanent copy, so it goes with those that are downloaded as such.
  // 'saved' is done and 'rented' is a finished rental: neither is in a group. A rental without a
  // download is taken all the same.
  expect(Object.fromEntries(names)).toEqual({
    running: ['running', 'paused'],
    failed: ['failed'],
    finished: ['finished'],
    missing: ['failed copy', 'missing', 'rented episode'],
  })
  // An earlier backup failed and the download has now come whole: a bought film still has to be
  // converted, while for a rental the backup is done.
  const resumed = (fields?: Partial<Video>) => video('resumed', 'FINISHED', fields, { backupStatus: 'ERROR' })
  expect([afterDownload(resumed(), 'whole'), afterDownload(resumed(rental), 'whole')]).toEqual([
    'convert',
    'DONE',
  ])
})
