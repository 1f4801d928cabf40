/*
 * Runs a whole download engine against a local fragment host, and checks titles from creation to
 * playback. Each test calls the front end's downloads, then compares three things: what the engine
 * reports, which paths the host was asked for, and what lies on disk or comes back through the
 * offline link. The host is shared by the tests and its record of visits is emptied before each
 * one, while the engine is started anew every time. Many tests break something halfway, such as a
 * folder, a connection or a process, and then require that a resume fetches just what is missing.
 * The last group runs the download in a child process, so that it can be killed or given a full
 * disk.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, readFile, rename, rm, rmdir, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import type { DownloadInfo } from './storage/records'
import { startBadLine } from './testing/bad-line'
import { buildScript } from './testing/build-script'
import { startEngine } from './testing/engine'
import { bodyOf, startFragmentHost, type FragmentHost } from './testing/fragment-host'
import { createHttpClient } from './transfer/http-client'
import { NetworkFailure } from './transfer/NetworkFailure'
import { addressesOf, chosen, dashManifest, manifestWithBases } from './testing/manifests'

type Engine = Awaited<ReturnType<typeof startEngine>>

expectLines('Error occurred', 'HTTP DOWNLOAD ERROR', 'ERROR http://')

let host: FragmentHost
let engine: Engine

beforeAll(async () => {
  host = await startFragmentHost()
})
// The visits are emptied before the engine starts, so that a count of requests in a test starts at
// zero and owes nothing to the test before.
beforeEach(async () => {
  host.visits.length = 0
  engine = await startEngine()
})
// The host outlives the test, so the plans, pauses and sizes that a test gave it are put back
// here. A test that stops the host must restart it itself, since nothing here does.
afterEach(async () => {
  await engine.end()
  host.heal()
  host.serve({ pause: 0, size: 4000 })
})
afterAll(() => host.stop())

/**
 * The default is evaluated at every call, so it takes the engine of the running test. The address
 * doesn't depend on the id: titles made here under different ids share the fragments below /film/.
 */
const create = (id: string, fragments: number, { downloads } = engine.frontEnd) =>
  downloads.create(`${host.origin}/film/manifest.mpd?token=1`, id, dashManifest({ fragments }))

/** Resolves with what the page hears when the download has ended. */
function ended(id: string, { frontEnd }: Pick<Engine, 'frontEnd'> = engine): Promise<DownloadInfo> {
  // A download that ends badly still resolves, with the status ERROR in its info, which many tests
  // rely on. The promise rejects just when the callback is handed an error of its own. Pass
  // another engine as the second argument when the one from beforeEach isn't the one that
  // downloads.
  return new Promise((resolve, reject) => {
    const onFinish = (error: unknown, info: DownloadInfo) => (error ? reject(error as Error) : resolve(info))
    void frontEnd.downloads.subscribe(id, 20, undefined, onFinish)
  })
}

const fragmentPaths = () => host.visits.map((visit) => visit.path)

const offlineLink = async (id: string) => (await engine.frontEnd.downloads.getOfflineLink(id)).offlineLink

// Twenty fragments and an init file make 21 files for a representation, and the choice takes four
// representations, hence 4 × 21 = 84. Other totals in these tests follow the same sum, such as 4 ×
// 11 = 44 for ten fragments.
test('a title is created, downloaded and played with its host gone', async () => {
  host.serve({ pause: 100 })
  const manifest = await create('film_1', 20)
  expect(manifest.video.map(({ id }) => id)).toEqual(['v1', 'v2', 'v3'])
  await engine.frontEnd.downloads.start('film_1', chosen)
  expect(await ended('film_1')).toMatchObject({
    status: 'FINISHED',
    left: 0,
    downloaded: 84,
    manifest: { totalFiles: 84 },
  })
  // The pause of 100 keeps requests open long enough to overlap, so the peak shows the engine's
  // limit. The number is exact: a lower peak would mean idle places, a higher one a limit that
  // doesn't hold.
  expect(host.mostAtOnce()).toBe(9)

  // From here an answer can come from the disk alone, as nobody is left to fetch from.
  await host.stop()
  const link = await offlineLink('film_1')
  const served = await (await fetch(link)).text()
  // The served manifest must offer just what was downloaded. A player that still saw v1 could
  // switch to a representation that has no files.
  expect(served).toContain('v2')
  expect(served).not.toContain('v1')
  // The first, a last and an audio file stand for the rest. Fragment addresses count in twos, so
  // twenty fragments run from 0 to 38.
  for (const file of ['v2/init.mp4', 'v2/38.m4s', 'a-en/0.m4s']) {
    const answer = await fetch(new URL(file, link))
    expect(Buffer.from(await answer.arrayBuffer())).toEqual(bodyOf(`/film/${file}`))
  }
  // Later tests use the same host, and afterEach doesn't start it again.
  await host.restart()
})

describe('with the host gone, the player finds everything whose address was', () => {
  type Bases = Parameters<typeof manifestWithBases>[0]
  // The id becomes a folder in the address. The last case fills it with a colon, a star and a bar,
  // which Windows refuses in file names, so the name on disk can't simply be the id.
  const byId = '<SegmentTemplate duration="4" startNumber="0" media="$RepresentationID$/$Number$.m4s"/>'
  // The bases are functions of the origin because this table is built while the tests are
  // collected, before beforeAll has started the host and its origin is known.
  test.each<[string, (origin: string) => Bases, segments?: string, id?: string]>([
    ['relative to the manifest', () => ({})],
    ['absolute for the presentation', (origin) => ({ mpd: `${origin}/cdn/` })],
    ['absolute for a period', (origin) => ({ period: `${origin}/cdn/` })],
    ['absolute for a set', (origin) => ({ set: `${origin}/cdn/` })],
    ['absolute for a representation', (origin) => ({ representation: `${origin}/cdn/` })],
    ['one absolute file', (origin) => ({ representation: `${origin}/cdn/v1.mp4?x=1` }), ''],
    ['relative for the presentation', () => ({ mpd: 'a/' })],
    ['relative at two levels', () => ({ period: 'a/', representation: 'b/' })],
    ['relative below an absolute one', (origin) => ({ mpd: `${origin}/cdn/`, set: 'b/' })],
    ['at the root of the host', () => ({ set: '/a/' })],
    ['made of an id that not every system takes as a name', () => ({}), byId, '1:*|'],
  ])('%s', async (_what, bases, segments, id = 'v1') => {
    const { downloads } = engine.frontEnd
    const manifest = manifestWithBases(bases(host.origin), segments, id)
    await downloads.create(`${host.origin}/film/manifest.mpd`, 'film', manifest)
    await downloads.start('film', { video: [id] })
    expect(await ended('film')).toMatchObject({ status: 'FINISHED' })

    const link = await offlineLink('film')
    const asked = addressesOf(await (await fetch(link)).text(), link)
    // The player's addresses and the host's visits come in different orders and under different
    // names, so both lists of bodies are sorted by their bytes before they are compared. Equal
    // lists also prove that nothing was fetched twice and that no address leads to another
    // fragment's body.
    const remote = host.visits.map((visit) => bodyOf(visit.path)).sort(Buffer.compare)
    const played = await Promise.all(
      asked.map(async (address) => {
        // An address outside the link's folder would still point to the host, and playback would
        // fail once that is gone.
        expect(address.startsWith(new URL('.', link).href)).toBe(true)
        return Buffer.from(await (await fetch(address)).arrayBuffer())
      }),
    )
    expect(played.sort(Buffer.compare)).toEqual(remote)
  })
})

// Two representations of 21 files make 42 at first. The resume adds a text track, which raises the
// total to 3 × 21 = 63. If 10 files were there at the stop, the host must see 53 requests after
// it.
test('stopped and resumed, with another representation, it fetches only what is missing', async () => {
  const { downloads } = engine.frontEnd
  const progress = vi.fn()
  host.serve({ pause: 100 })
  await create('film', 20)
  // The percent sign and the space have a meaning in addresses, so a path that is escaped or
  // unescaped once too often shows up here.
  const films = path.join(engine.userData, '50% films')
  await mkdir(films)
  // One representation can be given as a plain string, where other tests give a list.
  await downloads.start('film', { video: 'v1', audio: 'a-fr' }, films)
  await downloads.subscribe('film', 20, progress)
  await expect.poll(() => host.visits.length).toBeGreaterThan(15)
  expect(progress).toHaveBeenCalledWith(null, expect.objectContaining({ status: 'STARTED' }))
  // A running download can't be resumed, and a stopped one can't be stopped again. Each refusal
  // has its own code, 17 here and 14 below.
  await expect(downloads.resume('film')).rejects.toMatchObject({ code: 17 })
  await downloads.stop('film')
  await expect(downloads.stop('film')).rejects.toMatchObject({
    code: 14,
    errorId: expect.stringMatching(/^\d+$/),
  })

  const info = await downloads.info('film', true)
  expect(info).toMatchObject({ status: 'STOPPED', left: 42 - info!.downloaded })
  expect(info!.downloaded).toBeGreaterThan(0)
  // Just the path is kept, because the host records its visits as paths without the origin.
  const early = info!.downloadedFiles!.map(({ remoteUrl }) => new URL(remoteUrl).pathname)

  host.visits.length = 0
  host.serve({ pause: 0 })
  await downloads.resume('film', { text: ['t-fr'] })
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 63 })
  expect(fragmentPaths()).toHaveLength(63 - early.length)
  // The count alone could be right by chance, with one file fetched twice and another left out.
  // This line shows that no file from before the stop was asked for again.
  expect(fragmentPaths().filter((visited) => early.includes(visited))).toEqual([])

  await downloads.remove('film')
  // Removal takes the film's own folder and leaves the one that the user chose, even when it is
  // empty.
  expect(await readdir(films)).toEqual([])
  expect(await downloads.getList()).toEqual([])
})

// Both sets name the same film.mp4. Two choices therefore lead to one address, and the total
// counts files by address: 1, not 2.
test('a file that holds picture and sound is fetched once', async () => {
  const set = (kind: string) =>
    `<AdaptationSet mimeType="${kind}/mp4"><Representation id="${kind}"><BaseURL>film.mp4</BaseURL></Representation></AdaptationSet>`
  const manifest = `<MPD><Period duration="PT4S">${set('video')}${set('audio')}</Period></MPD>`
  await engine.frontEnd.downloads.create(`${host.origin}/film/manifest.mpd`, 'film', manifest)
  await engine.frontEnd.downloads.start('film', { video: ['video'], audio: ['audio'] })
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 1 })
  expect(fragmentPaths()).toEqual(['/film/film.mp4'])
})

// The start of the third succeeds but leaves it QUEUED with all 44 files to go. It must then begin
// without another call once the others are stopped.
test('two downloads run, a third waits until there is room for it', async () => {
  const { downloads } = engine.frontEnd
  host.serve({ pause: 200 })
  for (const id of ['one', 'two', 'three']) {
    await create(id, 10)
    await downloads.start(id, chosen)
  }
  expect(await downloads.info('three')).toMatchObject({ status: 'QUEUED', left: 44 })
  // With both stopped, no fragment is left whose end would start the third.
  await Promise.all([downloads.stop('one'), downloads.stop('two')])
  host.serve({ pause: 0 })
  expect(await ended('three')).toMatchObject({ status: 'FINISHED' })
})

// The player asks for a place near the end while the download is still near its beginning. That
// fragment jumps the queue and the download goes on from there: 182 is fetched before 100, which a
// download in plain order would have reached first.
test('while it downloads, the player gets what it asks for first', async () => {
  host.serve({ pause: 40 })
  await create('film', 100)
  await engine.frontEnd.downloads.start('film', chosen)
  const link = await offlineLink('film')
  const wanted = await fetch(new URL('v2/180.m4s', link))
  expect(Buffer.from(await wanted.arrayBuffer())).toEqual(bodyOf('/film/v2/180.m4s'))
  await expect.poll(fragmentPaths).toContain('/film/v2/182.m4s')
  expect(fragmentPaths()).not.toContain('/film/v2/100.m4s')

  // The player's request for a fragment in transfer fails when the download stops.
  host.plan('/film/v2/150.m4s', { delay: 60_000 })
  const waiting = fetch(new URL('v2/150.m4s', link))
  await expect.poll(fragmentPaths).toContain('/film/v2/150.m4s')
  await engine.frontEnd.downloads.stop('film')
  expect((await waiting).status).toBe(404)
  expect((await fetch(new URL('v2/init.mp4', link))).status).toBe(200)
})

// Two titles of 122 files at 50,000 bytes share a line of 1,000,000 bytes a second, which keeps it
// busy for about twelve seconds. A fragment that has the line for itself needs about 0.05 seconds,
// so the limit of two seconds below holds just when the other transfers give way.
test('what the player waits for has the line for itself, and nothing is lost', async () => {
  const size = 50_000
  host.serve({ size })
  const line = await startBadLine(host.origin, { bytesPerSecond: 1_000_000 })
  const { downloads } = engine.frontEnd
  for (const id of ['film', 'other']) {
    await downloads.create(`${line.origin}/${id}/manifest.mpd`, id, dashManifest({ fragments: 60 }))
    await downloads.start(id, { video: 'v2', audio: 'a-fr' })
  }
  const link = await offlineLink('film')
  const get = async (file: string, signal?: AbortSignal) =>
    Buffer.from(await (await fetch(new URL(file, link), { signal })).arrayBuffer())
  await expect.poll(() => host.visits.length).toBeGreaterThan(60)

  // The player no longer waits for the places that it has left.
  const left = new AbortController()
  const passed = ['v2/60.m4s', 'v2/70.m4s', 'v2/80.m4s'].map((file) =>
    get(file, left.signal).catch(() => 'left'),
  )
  // In 20 milliseconds the line carries about 20,000 bytes, less than half a fragment. So at least
  // one of the three requests is still open when the player gives up.
  await wait(20)
  left.abort()
  expect(await Promise.all(passed)).toContain('left')
  const start = performance.now()
  expect(await get('v2/100.m4s')).toEqual(bodyOf('/film/v2/100.m4s', size))
  // While it shares the line with the others, a fragment takes more than three seconds.
  expect(performance.now() - start).toBeLessThan(2000)

  // The other title would compete for the line and draw out the wait for this one, whose 122 files
  // are 2 × 61.
  await downloads.stop('other')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 122 })
  // The files come from places where transfers may have been put off or given up. Their whole
  // bodies are compared, because a transfer that was taken up again wrongly could leave the right
  // name with wrong bytes.
  for (const file of ['v2/4.m4s', 'v2/60.m4s', 'a-fr/6.m4s']) {
    expect(await get(file)).toEqual(bodyOf(`/film/${file}`, size))
  }
  line.stop()
})

// The host refuses one fragment of the five until it is healed. After a successful resume the info
// must no longer carry the old details, or a finished film would still show a reason for failure.
test('a fragment that cannot be had ends the download with the reason', async () => {
  host.plan('/film/v2/4.m4s', { status: 404 })
  await create('film', 5)
  await engine.frontEnd.downloads.start('film', chosen)
  expect(await ended('film')).toMatchObject({ status: 'ERROR', details: 'CHUNK_ERROR', httpStatus: 404 })
  host.heal()
  await engine.frontEnd.downloads.resume('film')
  const info = await ended('film')
  expect(info).toMatchObject({ status: 'FINISHED' })
  expect(info).not.toHaveProperty('details')
})

test('a film that was moved plays from where it is now', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 2)
  await downloads.start('film', chosen)
  await ended('film')
  const fragment = new URL('v2/0.m4s', await offlineLink('film'))
  // The fragment is served once from the old folder before the move. Whatever the engine keeps
  // from that request must not send the same address to the old place afterwards.
  await fetch(fragment)
  const moved = path.join(engine.userData, 'other disk')
  // An empty folder with the film's name isn't enough: the update is refused with code 1 unless
  // the film itself is there.
  await mkdir(path.join(engine.userData, 'film'))
  await expect(downloads.updateDownloadFolder('film', engine.userData)).rejects.toMatchObject({ code: 1 })
  await mkdir(moved)
  await rename(path.join(engine.downloadsFolder, 'film'), path.join(moved, 'film'))
  await downloads.updateDownloadFolder('film', moved)
  expect((await fetch(fragment)).status).toBe(200)
  expect(await downloads.getFolderInfo('film')).toMatchObject({ folder: path.join(moved, 'film') })
  expect(await downloads.isIntact('film')).toBe(true)
  // A resume of a film that is whole in its new folder must ask the host for nothing. One request
  // here would mean that the engine had lost track of the files.
  host.visits.length = 0
  await downloads.resume('film')
  await ended('film')
  expect(fragmentPaths()).toEqual([])
  await downloads.remove('film')
  expect(await readdir(moved)).toEqual([])
})

// An empty name makes path.join return the film's folder itself, so the first case moves
// everything away and the second just one file. In both the download must end in an error, and the
// resume must bring back what was lost: 20 fragments and the init file, 21 names in v2.
test.each([
  ['its folder is moved', ''],
  ['its disk loses a file', 'v2/init.mp4'],
])('a film is not taken for whole when %s while it comes, until the rest has come again', async (_, lost) => {
  const { downloads } = engine.frontEnd
  host.serve({ pause: 60 })
  await create('film', 20)
  await downloads.start('film', chosen)
  const film = path.join(engine.downloadsFolder, 'film')
  await expect.poll(() => existsSync(path.join(film, 'v2/init.mp4'))).toBe(true)
  await rename(path.join(film, lost), path.join(engine.userData, 'elsewhere'))
  expect(await ended('film')).toMatchObject({ status: 'ERROR', details: 'FILE_CREATING_ERROR' })
  host.serve({ pause: 0 })
  await downloads.resume('film')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED' })
  expect(await readdir(path.join(film, 'v2'))).toHaveLength(21)
})

test('a finished film moves into another folder, and stays where it is when it cannot', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 1)
  await downloads.start('film', chosen)
  await ended('film')
  const film = path.join(engine.downloadsFolder, 'film')
  const link = path.join(engine.userData, 'same folder')
  // On Windows a junction can be made without special rights. Other systems ignore the type and
  // make a plain symbolic link.
  await symlink(engine.downloadsFolder, link, 'junction')
  // The link leads to the folder where the film already is. Source and target are then the same
  // files, and a move that copied and then deleted would destroy them. Neither this call nor the
  // refused move into the film's own folder may cost a file, which the check of the manifest
  // confirms.
  await downloads.moveDownloadFolder('film', link)
  await expect(downloads.moveDownloadFolder('film', path.join(film, 'inside'))).rejects.toMatchObject({
    code: 1,
  })
  expect(await readdir(film)).toContain('manifest.mpd')

  const other = path.join(engine.userData, 'other disk')
  // The target has to exist already. The move is refused and doesn't create it, and it succeeds
  // once the folder is made.
  await expect(downloads.moveDownloadFolder('film', other)).rejects.toMatchObject({ code: 1 })
  await mkdir(other)
  await downloads.moveDownloadFolder('film', other)
  expect(await readdir(path.join(other, 'film'))).toContain('manifest.mpd')
  expect(await downloads.getFolderInfo('film')).toMatchObject({ folder: path.join(other, 'film') })
  expect(await readdir(engine.downloadsFolder)).toEqual([])
})

// Each file has 4000 bytes, so one representation of 40 fragments weighs at least 41 × 4000 =
// 164,000. The first poll catches a size while files still come. The last check shows that a size
// known for the whole film isn't kept when a second representation is added.
test('what a film weighs is known while it comes, when it is whole, and when it has grown', async () => {
  const { downloads } = engine.frontEnd
  const size = async () => (await downloads.getFolderInfo('film')).size
  host.serve({ pause: 100 })
  await create('film', 40)
  await downloads.start('film', { video: 'v2' })
  await expect.poll(size).toBeGreaterThan(8000)
  await ended('film')
  const whole = await size()
  expect(whole).toBeGreaterThan(41 * 4000)
  await downloads.resume('film', { audio: 'a-fr' })
  await ended('film')
  expect(await size()).toBeGreaterThanOrEqual(whole + 41 * 4000)
})

test('a film is intact until one of its files is cut short', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 2)
  await downloads.start('film', chosen)
  await ended('film')
  expect(await downloads.isIntact('film')).toBe(true)
  // The file keeps its name but shrinks from 4000 bytes to 4, so a check that just looks for names
  // would miss it.
  await writeFile(path.join(engine.downloadsFolder, 'film/v2/0.m4s'), 'half')
  expect(await downloads.isIntact('film')).toBe(false)
})

// The state is cut by hand to two files, init and the first fragment, so that both lists agree
// that the film is whole although 19 fragments are missing. A resume must work out the full list
// of 21 again and not trust the stored one.
test('a film that an earlier version took for whole gets the rest, once its disk is there', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 20)
  await downloads.start('film', { video: ['v2'] })
  await ended('film')
  const film = path.join(engine.downloadsFolder, 'film')
  for (const name of await readdir(path.join(film, 'v2'))) {
    if (!/^(init|0)\./.test(name)) await rm(path.join(film, 'v2', name))
  }
  const settings = path.join(engine.userData, 'settings', 'film')
  await rm(path.join(settings, 'local-manifest.xml'))
  // The parameter is of type never so that callbacks with different parameter types fit, one with
  // a list and one with a record.
  const cut = async (name: string, change: (state: never) => unknown) => {
    const state = JSON.parse(await readFile(path.join(settings, name), 'utf8')) as never
    await writeFile(path.join(settings, name), JSON.stringify(change(state)))
  }
  await cut('downloaded.json', (links: unknown[]) => links.slice(0, 2))
  await cut('manifest.json', (record: { files: unknown[] }) => ({
    ...record,
    files: record.files.slice(0, 2),
  }))

  await rename(film, `${film} away`)
  // While the film's folder is away the resume is refused. Otherwise the engine might take an
  // empty place for a film with nothing downloaded and start over there.
  await expect(downloads.resume('film')).rejects.toMatchObject({ code: 1 })
  await rename(`${film} away`, film)
  await downloads.resume('film')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 21 })
  expect(await readdir(path.join(film, 'v2'))).toHaveLength(21)
})

test('a film that is removed while its disk is away goes at the next start with the disk', async () => {
  const { downloads } = engine.frontEnd
  const disk = path.join(engine.userData, 'disk')
  const elsewhere = path.join(engine.userData, 'elsewhere')
  await create('film', 1)
  await mkdir(disk)
  await downloads.start('film', chosen, disk)
  await ended('film')
  // The removal comes while the disk can't be reached, so the files can't be deleted yet. The
  // engine has to remember the film, and the next start finishes the job: the title leaves the
  // list and the disk is empty.
  await rename(disk, elsewhere)
  await downloads.remove('film')
  await rename(elsewhere, disk)
  const next = await startEngine({ folder: engine.userData })
  await expect.poll(() => next.frontEnd.downloads.getList()).toEqual([])
  expect(await readdir(disk)).toEqual([])
  next.stop()
})

// Both outcomes share the same path up to the second refusal. The download fails when its folder
// vanishes, and a resume is refused with ENOENT both while the folder is missing and while an
// empty one is in its place.
test.each(['goes on', 'is removed'])(
  'a film whose download folder vanishes while it comes waits for it, and %s whole',
  async (outcome) => {
    const { downloads } = engine.frontEnd
    const [films, away] = ['films', 'away'].map((name) => path.join(engine.userData, name)) as [
      string,
      string,
    ]
    await mkdir(films)
    host.serve({ pause: 40 })
    await create('film', 20)
    await downloads.start('film', { video: ['v2'] }, films)
    await expect.poll(() => existsSync(path.join(films, 'film/v2/0.m4s'))).toBe(true)
    await rename(films, away)
    expect(await ended('film')).toMatchObject({ status: 'ERROR' })
    await expect(downloads.resume('film')).rejects.toMatchObject({ code: 1, details: { code: 'ENOENT' } })
    // As if a disk had been mounted there: its mount point stays.
    await mkdir(films)
    const state = path.join(engine.userData, 'settings/film/manifest.json')
    // The stored disk is overwritten with the path of the folder, and the resume must still be
    // refused: the film's files aren't in that empty folder.
    await writeFile(state, JSON.stringify({ ...JSON.parse(await readFile(state, 'utf8')), disk: films }))
    await expect(downloads.resume('film')).rejects.toMatchObject({ code: 1, details: { code: 'ENOENT' } })
    if (outcome === 'is removed') await downloads.remove('film')
    // rmdir fails on a folder that isn't empty. So this line also checks that neither the refused
    // resumes nor the removal wrote anything into the empty mount point.
    await rmdir(films)

    await rename(away, films)
    if (outcome === 'is removed') {
      const next = await startEngine({ folder: engine.userData })
      await expect.poll(() => readdir(films)).toEqual([])
      return next.stop()
    }
    await downloads.resume('film')
    expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 21 })
    expect(await readdir(path.join(films, 'film/v2'))).toHaveLength(21)
  },
)

/** A disk beside that of the temporary folders, where the system has one. */
const OTHER_DISK = '/dev/shm'
/**
 * The case with another disk runs just where /dev/shm exists, and is left out of the table
 * elsewhere.
 */
const changes = ['was deleted and made anew', ...(existsSync(OTHER_DISK) ? ['leads to another disk'] : [])]

// Unlike test.each, test.for hands over the test's context as a second argument, which is needed
// here to delete the folder on the other disk afterwards, even when the test fails.
test.for(changes)('where the download folder %s, a film comes anew or leaves no trace', async (change, t) => {
  const { downloads } = engine.frontEnd
  const [films, deleted] = ['films', 'deleted'].map((name) => path.join(engine.userData, name)) as [
    string,
    string,
  ]
  await mkdir(films)
  host.serve({ pause: 40 })
  for (const id of ['film', 'other']) {
    await create(id, 20)
    await downloads.start(id, { video: ['v2'] }, films)
    await downloads.stop(id)
  }
  // The new folder can't have the old one's number.
  await rename(films, deleted)
  if (change === 'leads to another disk') {
    const other = await mkdtemp(path.join(OTHER_DISK, 'harbex-'))
    t.onTestFinished(() => rm(other, { recursive: true }))
    await symlink(other, films)
  } else await mkdir(films)
  // The old folder is deleted after the new one is there. In the other order the system could give
  // the freed number to the new folder, and the two would look the same.
  await rm(deleted, { recursive: true })
  // The old files are gone for good, so a removed title must leave the list at once. The stopped
  // one must not count the files it once had: it fetches its 21 files into the new folder.
  await downloads.remove('other')
  expect(await downloads.getList()).toEqual(['film'])
  await downloads.resume('film')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 21 })
})

test('what is asked of a film while its files move waits for them', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 100)
  await downloads.start('film', { video: ['v2'] })
  await ended('film')
  const other = path.join(engine.userData, 'other disk')
  await mkdir(other)
  // The move isn't awaited, so the resume arrives while files are under way. If it didn't wait,
  // new audio files could land in the folder that is being emptied. In the end 2 × 101 = 202 files
  // are in the new place and nothing is in the old one.
  const move = downloads.moveDownloadFolder('film', other)
  await downloads.resume('film', { audio: ['a-fr'] })
  await move
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 202 })
  expect((await readdir(path.join(other, 'film'))).sort()).toEqual(['a-fr', 'manifest.mpd', 'v2'])
  expect(await readdir(engine.downloadsFolder)).toEqual([])
})

test('of a move that ended with its process, no second copy stays', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 1)
  await downloads.start('film', chosen)
  await ended('film')
  const other = path.join(engine.userData, 'other disk')
  // A half-made copy and the note that names its folder are laid out by hand, as if the process
  // had died during the move. The next start deletes the copy, with the stray file in it, and then
  // the note. The film in its old place stays whole.
  await mkdir(path.join(other, 'film', 'v2'), { recursive: true })
  // Its user has looked into the folder.
  await writeFile(path.join(other, 'film', '.DS_Store'), '')
  const note = path.join(engine.userData, 'settings', 'film', 'leftovers.json')
  await writeFile(note, JSON.stringify([other]))
  const next = await startEngine({ folder: engine.userData })
  await expect.poll(() => existsSync(note)).toBe(false)
  expect(await readdir(other)).toEqual([])
  expect(await readdir(path.join(engine.downloadsFolder, 'film'))).toContain('manifest.mpd')
  next.stop()
})

// An empty name puts the link in the place of the film's folder, the other case in the place of v2
// inside it. Since the private folder has a secret at both levels, the address v2/secret would
// reach one in either case if links were followed.
test.each([
  ['a film’s folder', ''],
  ['a folder in it', 'v2'],
])('a link that somebody puts in the place of %s leads to nobody else’s files', async (_place, name) => {
  const { downloads } = engine.frontEnd
  const own = path.join(engine.userData, 'own files')
  for (const folder of [own, path.join(own, 'v2')]) {
    await mkdir(folder)
    await writeFile(path.join(folder, 'secret'), 'secret')
  }
  // The folder that holds all films may itself be a link, which the user has made.
  const films = path.join(engine.userData, 'films')
  await mkdir(path.join(engine.userData, 'disk'))
  await symlink(path.join(engine.userData, 'disk'), films, 'junction')
  host.serve({ pause: 50 })
  await create('film', 20)
  await downloads.start('film', chosen, films)
  const secret = new URL('v2/secret', await offlineLink('film'))
  const fragment = new URL('0.m4s', secret)
  // A genuine fragment from the same folder is served first, which shows that the address is well
  // formed and that the 404 further down is due to the link.
  expect((await fetch(fragment)).status).toBe(200)
  await downloads.stop('film')

  const place = path.join(films, 'film', name)
  await rename(place, path.join(engine.userData, 'aside'))
  await symlink(path.join(own, name), place, 'junction')
  expect((await fetch(secret)).status).toBe(404)
  // Whether the resume and the move are refused or fail later doesn't matter, so their errors are
  // dropped. What counts is the state afterwards: the private files are neither deleted, copied
  // nor joined by new ones.
  await downloads.resume('film').catch(() => undefined)
  // A resume that was accepted may still be working, and the checks below would come too early
  // without this wait.
  await vi.waitUntil(() => !engine.backEnd.downloadsController.isRunning('film'), 60_000)
  const other = path.join(engine.userData, 'other disk')
  await downloads.moveDownloadFolder('film', other).catch(() => undefined)
  await downloads.remove('film')
  expect(await readdir(films)).toEqual([])
  expect(await readdir(own)).toEqual(['secret', 'v2'])
  expect(await readdir(path.join(own, 'v2'))).toEqual(['secret'])
  expect(existsSync(path.join(other, 'film', 'v2', 'secret'))).toBe(false)
})

// The first two cases put a private folder in the film's place. The third turns the folder of
// films into a link to the settings, so that films/film becomes the film's own state, where
// persistent.json holds the licence. In each case the name would lead straight to a secret if a
// path alone were enough.
test.each([
  ['a private folder gets the name of a film', 'private', 'films/film', 'persistent.json'],
  ['one whose folders are named like the film’s does so', 'private', 'films/film', 'v2/persistent.json'],
  ['the folder of films leads to the application’s own state', 'settings', 'films', 'persistent.json'],
])('when %s, nobody reads it, and it stays', async (_, hidden, place, secret) => {
  const { downloads } = engine.frontEnd
  const at = (...names: string[]) => path.join(engine.userData, ...names)
  for (const name of ['films', 'private/v2', 'other disk']) await mkdir(at(name), { recursive: true })
  await writeFile(at('private', secret), 'secret')
  await create('film', 2)
  await downloads.start('film', chosen, at('films'))
  await ended('film')
  await downloads.savePersistent('film', { sessionId: 'secret', expirationDate: 1 })
  const state = await readdir(at('settings/film'))
  const link = await offlineLink('film')

  await rename(at(place), at('aside'))
  if (hidden === 'private') await rename(at(hidden), at(place))
  else await symlink(at(hidden), at(place), 'junction')
  for (const name of [secret, 'status.json']) {
    expect((await fetch(new URL(name, link))).status).toBe(404)
  }
  await expect(downloads.moveDownloadFolder('film', at('other disk'))).rejects.toMatchObject({ code: 1 })
  expect(await readdir(at('other disk'))).toEqual([])
  // The refused move must leave no note or other file behind in the film's state.
  expect(await readdir(at('settings/film'))).toEqual(state)
  await downloads.remove('film')
  // The removal must not delete what lies in the film's place. In the third case this reads the
  // licence that savePersistent wrote, whose session id is the text looked for.
  expect(await readFile(at('films/film', secret), 'utf8')).toContain('secret')

  // The film is still to go, and does so when it is found.
  await rename(at(place), at('deception'))
  await rename(at('aside'), at(place))
  const next = await startEngine({ folder: engine.userData })
  await expect.poll(() => next.frontEnd.downloads.getList()).toEqual([])
  expect(await readdir(at('films'))).toEqual([])
  next.stop()
})

test('whoever changes the manifest beside a film changes nothing for its player', async () => {
  await create('film', 2)
  await engine.frontEnd.downloads.start('film', chosen)
  await ended('film')
  const link = await offlineLink('film')
  const served = async () => (await fetch(link)).text()
  const manifest = await served()
  // The forged file lies where the user and other programs can write. The player must still get
  // the same text, even after the engine's own copy is deleted and the manifest has to be made
  // again with the forgery still beside the film.
  await writeFile(path.join(engine.downloadsFolder, 'film/manifest.mpd'), '<MPD>forged</MPD>')
  expect(await served()).toBe(manifest)
  // As an earlier version has left it.
  await rm(path.join(engine.userData, 'settings/film/local-manifest.xml'))
  expect(await served()).toBe(manifest)
})

test('a start into a folder that cannot be made leaves the way free for another', async () => {
  const { downloads } = engine.frontEnd
  await create('film', 1)
  await downloads.savePersistent('film', { sessionId: 's', expirationDate: 1 })
  // A folder can't be made below a plain file, so the start fails on every system. The licence
  // saved before must survive that, and the second start must not find the title taken.
  const file = path.join(engine.userData, 'a file')
  await writeFile(file, '')
  await expect(downloads.start('film', chosen, path.join(file, 'films'))).rejects.toMatchObject({ code: 1 })
  await downloads.start('film', chosen)
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', persistent: { sessionId: 's' } })
})

test('what a killed process was writing of a licence is gone after the next start', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'harbex-leftover-'))
  const state = path.join(folder, 'settings', 'film')
  await mkdir(state, { recursive: true })
  await writeFile(path.join(state, 'persistent.json'), '{}')
  // The text breaks off in the middle of a value, as a kill during writing would leave it. The
  // finished file beside it has to stay.
  await writeFile(path.join(state, 'persistent.json.tmp'), '{"sessionId":"a sec')
  const next = await startEngine({ folder })
  await expect.poll(() => readdir(state)).toEqual(['persistent.json'])
  await next.end()
})

// A million seconds in fragments of one second, for 100 representations, would be 100 million
// addresses from a few lines of text. The engine must give up beyond 300,000 and not build the
// list first. The timer counts how often the event loop gets a turn meanwhile: a check that ran in
// one piece would leave the count near zero.
test('a small manifest of endless length is refused, and holds nobody up', async () => {
  let turns = 0
  const turning = setInterval(() => turns++, 1)
  const manifest = `<MPD mediaPresentationDuration="PT1000000S"><Period><AdaptationSet mimeType="video/mp4">
    <SegmentTemplate duration="1" media="$Number$"/>${'<Representation/>'.repeat(100)}
  </AdaptationSet></Period></MPD>`
  await expect(engine.frontEnd.downloads.create(host.origin, 'film', manifest)).rejects.toMatchObject({
    code: 19,
    details: { message: 'The manifest has more than 300000 fragments' },
  })
  clearInterval(turning)
  expect(turns).toBeGreaterThan(10)
})

test('what is known of a long title travels in pieces', async () => {
  const { downloads } = engine.frontEnd
  // The long pause keeps the fragments from finishing, so the info can't change between the two
  // calls that are compared.
  host.serve({ pause: 60_000 })
  await create('film', 1000)
  await downloads.start('film', chosen)
  const info = await downloads.info('film', true)
  // What the front end puts together from the pieces must equal what the back end holds: 4 × 1001
  // = 4004 files, in messages that each stay below 300,000 characters as JSON.
  expect(info).toEqual(await engine.backEnd.offlineController.getManifestInfo('film', true))
  expect(info?.manifest.files).toHaveLength(4004)
  await downloads.remove('film')
  expect(Math.max(...engine.messages.map((message) => JSON.stringify(message).length))).toBeLessThan(300_000)
})

test('a computer that wakes up before its download has stopped finds it running again', async () => {
  const { downloads } = engine.frontEnd
  host.serve({ pause: 50 })
  await create('film', 5)
  await downloads.start('film', chosen)
  // Both calls go out without waiting, so the resume meets a download that is still stopping. It
  // must not be refused as one that is already running, since a rejection would fail the test
  // here.
  await Promise.all([downloads.stop('film'), downloads.resume('film')])
  expect(await ended('film')).toMatchObject({ status: 'FINISHED' })
})

test('a download whose state cannot be written can be removed while it runs', async () => {
  const { downloads } = engine.frontEnd
  host.serve({ pause: 100 })
  await create('film', 20)
  await downloads.start('film', chosen)
  const { storage } = engine.backEnd.downloadsController
  // Every attempt to save the final state now fails, as on a full disk. The removal stops the
  // running download first, and that failure must not keep it from deleting the files.
  vi.spyOn(storage, 'saveFinalState').mockRejectedValue(new Error('no space'))
  await downloads.remove('film')
  expect(await readdir(engine.downloadsFolder)).toEqual([])
})

test('all that is unfinished can be stopped, and removed, at once', async () => {
  const { downloads } = engine.frontEnd
  // An earlier process was killed when this one had only its licence.
  const licensed = path.join(engine.userData, 'settings', 'three')
  await mkdir(licensed, { recursive: true })
  await writeFile(path.join(licensed, 'persistent.json'), '{}')
  await create('whole', 1)
  await downloads.start('whole', { video: ['v1'] })
  await ended('whole')
  host.serve({ pause: 300 })
  for (const id of ['one', 'two']) {
    await create(id, 20)
    await downloads.start(id, chosen)
  }
  expect((await downloads.stopAll()).sort()).toEqual(['one', 'three', 'two'])
  expect(await downloads.getListWithInfo()).toHaveLength(3)
  // One title runs again, so the removal meets a running, a stopped and a licence-only title at
  // once. The finished one must stay until removeAll.
  await downloads.resume('two')
  expect((await downloads.removeAllUnfinished()).sort()).toEqual(['one', 'three', 'two'])
  expect(await readdir(engine.downloadsFolder)).toEqual(['whole'])
  await downloads.removeAll()
  expect(await readdir(engine.downloadsFolder)).toEqual([])
})

// In the first case every request fails as on a sleeping system, and the title ends as STOPPED,
// not as an error. In the second just one fragment fails and stopOnError is off, so the other 6 of
// the 7 files still come before it ends with ERROR. Both must finish after a resume.
test.each([
  ['a suspended system', true, 'net::ERR_NETWORK_IO_SUSPENDED', { status: 'STOPPED', downloaded: 0 }],
  ['one fragment missing, where that does not matter', false, undefined, { status: 'ERROR', downloaded: 6 }],
])('%s leaves a download that can go on', async (_what, stopOnError, details, info) => {
  const http = createHttpClient()
  let isBroken = true
  // The flag is read at each request, so clearing it later mends the same engine. With details
  // given every address fails, without them just the one fragment.
  const request: typeof http.request = (address, options) =>
    isBroken && (details || address.endsWith('/v2/2.m4s'))
      ? Promise.reject(new NetworkFailure(details ?? 'net::ERR_INVALID_URL'))
      : http.request(address, options)
  // The engine from beforeEach lacks these settings, so it is ended and replaced. The variable is
  // assigned anew so that afterEach ends the new one.
  await engine.end()
  engine = await startEngine({ settings: { stopOnError }, parts: { http: { request } } })
  await create('film', 6)
  await engine.frontEnd.downloads.start('film', { video: ['v2'] })
  const stopped = await ended('film')
  expect(stopped).toMatchObject(info)
  expect(stopped.details).toBe(details)
  isBroken = false
  await engine.frontEnd.downloads.resume('film')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 7 })
})

test('with its host gone in the middle, a title ends with the reason and keeps what it has', async () => {
  const { downloads } = engine.frontEnd
  host.serve({ pause: 30 })
  await create('film', 20)
  await downloads.start('film', chosen)
  await expect.poll(() => host.visits.length).toBeGreaterThan(30)
  await host.stop()
  const { status, details, downloaded, left } = await ended('film')
  expect({ status, details }).toEqual({ status: 'ERROR', details: 'net::ERR_CONNECTION_REFUSED' })
  // Even after a failure each of the 84 files is counted once, as there or as missing. The last
  // check relies on it: after the restart the host must see exactly the missing ones.
  expect(downloaded + left).toBe(84)

  await host.restart()
  host.visits.length = 0
  await downloads.resume('film')
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 84 })
  expect(host.visits).toHaveLength(84 - downloaded)
})

test('a title arrives over a line that breaks before any of its fragments is whole', async () => {
  const { downloads } = engine.frontEnd
  const size = 200_000
  host.serve({ size })
  const line = await startBadLine(host.origin, { bytesPerSecond: 5_000_000 })
  // At 5,000,000 bytes a second about 500,000 pass between two cuts. Shared by nine transfers that
  // is some 55,000 each, far less than the 200,000 of a fragment. The title can just finish if a
  // new request goes on where the last one broke off.
  const breaking = setInterval(line.cut, 100)
  await downloads.create(`${line.origin}/film/manifest.mpd`, 'film', dashManifest({ fragments: 11 }))
  await downloads.start('film', { video: ['v2'] })
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 12 })
  clearInterval(breaking)
  line.stop()
  // Twelve files took more than thirty requests, which shows that the cuts really hit transfers.
  // The files are then compared byte by byte, as parts joined at the wrong place would keep the
  // right name.
  expect(host.visits.length).toBeGreaterThan(30)
  const { downloadedFiles } = (await downloads.info('film', true))!
  for (const { localUrl, remoteUrl } of downloadedFiles!) {
    expect((await readFile(localUrl)).equals(bodyOf(new URL(remoteUrl).pathname, size))).toBe(true)
  }
})

// The fragments give just durations, so start times are added up: 0 and 20000000. The id video_1
// picks the level with the bitrate 900, and the total is 2 because there is no init file as in
// DASH.
test('a Smooth Streaming title is downloaded and served like the others', async () => {
  const { downloads } = engine.frontEnd
  const manifest = `<SmoothStreamingMedia Duration="40000000">
    <StreamIndex Type="video" Url="QualityLevels({bitrate})/Fragments(video={start time})">
      <QualityLevel Index="0" Bitrate="500"/><QualityLevel Index="1" Bitrate="900"/>
      <c d="20000000"/><c d="20000000"/>
    </StreamIndex>
  </SmoothStreamingMedia>`
  await downloads.create(`${host.origin}/film.ism/Manifest`, 'film', manifest)
  await downloads.start('film', { video: ['video_1'] })
  expect(await ended('film')).toMatchObject({ status: 'FINISHED', downloaded: 2 })
  const link = await offlineLink('film')
  expect(await (await fetch(link)).text()).not.toContain('Bitrate="500"')
  const fragment = 'QualityLevels(900)/Fragments(video=20000000)'
  const answer = await fetch(new URL(fragment, link))
  expect(Buffer.from(await answer.arrayBuffer())).toEqual(bodyOf(`/film.ism/${fragment}`))
})

describe('a process', () => {
  let script: string
  let folder: string
  beforeAll(async () => {
    script = await buildScript('testing/download.fixture.ts')
  })
  beforeEach(async () => {
    folder = await mkdtemp(path.join(tmpdir(), 'harbex-process-'))
  })
  afterEach(() => rm(folder, { recursive: true, force: true }))

  /** Kills a downloading process after `moment`. */
  async function kill(own: string, moment: () => Promise<unknown>): Promise<void> {
    const victim = spawn(process.execPath, [script, host.origin, own, '60'], {
      stdio: ['pipe', 'pipe', 'inherit'],
    })
    await once(victim.stdout, 'data')
    await moment()
    victim.kill('SIGKILL')
    await once(victim, 'exit')
  }

  test('killed before its download has a state leaves nothing that a removal would not find', async () => {
    // The child is killed so early that the title may have no status yet. The removal must still
    // succeed and leave neither a list entry nor a folder.
    await kill(folder, () => wait(20))
    const next = await startEngine({ folder })
    await next.frontEnd.downloads.remove('film')
    expect(await next.frontEnd.downloads.getList()).toEqual([])
    expect(existsSync(path.join(next.downloadsFolder, 'film'))).toBe(false)
    await next.end()
  })

  test('killed at any moment loses no fragment that counted, and leaves no server behind', async () => {
    // The kill comes after 1, 60 or 150 requests of 244, so near the start, early on and past the
    // middle. Each round has its own folder and therefore starts from nothing.
    for (const asked of [1, 60, 150]) {
      const own = path.join(folder, String(asked))
      await mkdir(own)
      host.visits.length = 0
      host.serve({ pause: 80 })
      await kill(own, async () => {
        const status = path.join(own, 'settings', 'film', 'status.json')
        // The status must be on disk before the kill, since the next engine is expected to find
        // the title as BROKEN.
        await expect.poll(() => readFile(status, 'utf8'), { interval: 5 }).toContain('STARTED')
        await expect.poll(() => host.visits.length, { interval: 5 }).toBeGreaterThanOrEqual(asked)
      })

      const next = await startEngine({ folder: own })
      const { downloads } = next.frontEnd
      const info = await downloads.info('film', true)
      expect(info).toMatchObject({ status: 'BROKEN', manifest: { totalFiles: 244 } })
      const counted = info!.downloadedFiles!
      // A fragment may count just when its file is whole. Some may be complete on disk without
      // being counted, and those are fetched again, which costs time but no correctness.
      for (const { localUrl, remoteUrl } of counted) {
        expect((await readFile(localUrl)).equals(bodyOf(new URL(remoteUrl).pathname))).toBe(true)
      }
      host.visits.length = 0
      host.serve({ pause: 0 })
      await downloads.resume('film')
      expect(await ended('film', next)).toMatchObject({ status: 'FINISHED', downloaded: 244 })
      expect(fragmentPaths()).toHaveLength(244 - counted.length)
      const files = await readdir(path.join(next.downloadsFolder, 'film', 'v2'))
      // No name that begins with a dot may remain in the folder once the title is finished.
      expect(files.filter((name) => name.startsWith('.'))).toEqual([])
      await next.end()
    }
  })

  // The test needs a mount of its own without being root, which unshare gives where the system
  // allows it. Where the program is missing the status is null, so the test is skipped there too.
  const canMount = spawnSync('unshare', ['-rm', 'true']).status === 0

  // The disk holds 6000k, of which 4500k are taken, so about 1,536,000 bytes are free: room for
  // some 38 files of 40,000 bytes, not for 84. Without the other file all 84 fit, as they need
  // 3,360,000 bytes.
  test.skipIf(!canMount)('whose disk is full says so, and goes on when there is room', async () => {
    host.serve({ size: 40_000 })
    const mount = 'mount -t tmpfs -o size=6000k none "$1"'
    const fill = 'head -c 4500k /dev/zero > "$1/other"'
    // The exec replaces the shell with the Node process, which keeps the process id. The path
    // below /proc depends on that.
    const run = `${mount} && ${fill} && exec "$2" "$3" "$4" "$1" 20`
    // The second sh fills $0, so the folder is $1, the program $2, the script $3 and the origin
    // $4. The script itself gets the origin, the folder and 20 fragments.
    const args = ['-rm', 'sh', '-c', run, 'sh', folder, process.execPath, script, host.origin]
    const download = spawn('unshare', args, { stdio: 'pipe' })
    // Reading starts at once, so a full pipe can't block the child. The promise resolves when the
    // stream ends, so awaiting it at the end also waits for the child to close it.
    const complaints = text(download.stderr)
    const lines = createInterface(download.stdout)[Symbol.asyncIterator]()
    await lines.next()
    const full = JSON.parse((await lines.next()).value as string) as DownloadInfo
    expect(full).toMatchObject({ status: 'ERROR', details: 'NO_SPACE_LEFT_ERROR' })
    expect(full.downloaded).toBeGreaterThan(10)

    host.visits.length = 0
    // The mount is visible just inside the child's namespace. From here the file can be reached
    // through the child's root under /proc, while the plain folder looks empty.
    await rm(`/proc/${download.pid}/root${folder}/other`)
    download.stdin.write('go on\n')
    expect(JSON.parse((await lines.next()).value as string)).toEqual({ status: 'FINISHED', downloaded: 84 })
    expect(fragmentPaths()).toHaveLength(84 - full.downloaded)
    // The pattern matches a line that starts with ERROR and names neither form of the full disk,
    // so other errors fail the test and the expected ones don't.
    expect(await complaints).not.toMatch(/^ERROR (?!.*(NO_SPACE_LEFT|ENOSPC))/m)
  })
})
