import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { lstat, mkdir, open, readdir, readFile, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { HttpClient, HttpRequest } from '@/harbex/platform'
import { inFolder } from '@/in-folder'
import { patiently } from '@/patiently'
import { removeDir } from '@/remove-dir'
import { replaceFile } from '@/replace-file'
import type { Installer } from '@/shell/types'
import { isNewer, readRelease, type Release } from './release'

/** Milliseconds without data after which a connection counts as dead. */
const TIMEOUT = 30_000
/** Bytes of the feed's document that are read. */
const FEED_SIZE = 64 * 1024
const BLOCK_SIZE = 256 * 1024
/** Removes what a virus scanner may have open for a moment. A start waits for it. */
const remove = (path: string) => removeDir(path, 3)

/** Says which release lies beside it. No release's file can have this name. */
const NOTE = '.release.json'

interface Note extends Release {
  /** An earlier start has already begun to install this release. */
  isTaken: boolean
}

export interface UpdateSource {
  /** The address of the feed's document. The file lies beside it. */
  feed: string
  headers: Record<string, string>
  /** The version that runs. */
  version: string
  /** Holds the downloaded file and its note; everything else in it is removed. A link in its place is not followed. */
  folder: string
  installer: Installer
  /** Loaded when it is first needed. */
  http: () => Promise<HttpClient>
}

/**
 * Brings a new version from the feed onto the disk, and from there to the installer. A file is only taken, and only
 * run, with the size and digest that the feed gave for it.
 */
export class UpdateClient {
  constructor(private readonly source: UpdateSource) {}

  /** The feed's release, when it is newer than the version that runs. */
  async check(): Promise<Release | undefined> {
    // The feed brings the file's digest: it must come over TLS.
    const body = await this.request(this.source.feed, { isSecure: true })
    const blocks: Buffer[] = []
    try {
      for (let length = 0; length < FEED_SIZE;) {
        const read = await body.read(FEED_SIZE)
        if (read.length === 0) break
        blocks.push(...read)
        length += lengthOf(read)
      }
    } finally {
      body.drop()
    }
    const release = readRelease(Buffer.concat(blocks).toString())
    return isNewer(release.version, this.source.version) ? release : undefined
  }

  /**
   * Resolves once the right file is there in its whole length; at once when it already was. An earlier version that waits
   * to be installed stays until then.
   */
  async download(release: Release, onProgress: (percent: number) => void): Promise<void> {
    await this.dropLink()
    const isThere = await this.isThere(release)
    if (!isThere) await this.fetch(release, onProgress)
    const noted = await this.readNote().catch(() => undefined)
    // Its note may say that the release was taken, but that was another file.
    if (!isThere || noted?.sha512 !== release.sha512) this.note(release)
    await this.removeOthers(release)
  }

  private async fetch(release: Release, onProgress: (percent: number) => void): Promise<void> {
    const { folder, feed } = this.source
    await mkdir(folder, { recursive: true, mode: 0o700 })
    const path = this.pathOf(release)
    const part = `${path}.part`
    try {
      await remove(part)
      await this.receive(new URL(release.file, feed).href, part, release.size, onProgress)
      await checkFile(part, release)
      // A file would be replaced, but not a folder.
      await remove(path)
      await patiently(() => rename(part, path))
    } catch (error) {
      await remove(part)
      throw error
    }
  }

  /** Removes the files of other releases. One that is still in use is removed with the next release. */
  private async removeOthers({ file }: Release): Promise<void> {
    await inFolder(this.source.folder, async (held) => {
      const others = (await readdir(held)).filter((name) => name !== file && name !== NOTE)
      await Promise.allSettled(others.map((name) => remove(join(held, name))))
    })
  }

  private async dropLink(): Promise<void> {
    const { folder } = this.source
    const found = await lstat(folder).catch(() => undefined)
    if (found && !found.isDirectory()) await remove(folder)
  }

  /** Ends the application and has the new version installed. Rejects when that cannot begin. */
  async quitAndInstall(release: Release): Promise<void> {
    const path = this.pathOf(release)
    // The file may have been changed since it was downloaded.
    await checkFile(path, release)
    await this.source.installer.install(path)
  }

  /**
   * The release that an earlier run has downloaded and nobody has installed. Given only once: a version that cannot be
   * installed must not hold up every start.
   */
  async takeWaiting(): Promise<Release | undefined> {
    await this.dropLink()
    const note = await this.readNote()
    if (!note) return undefined
    const { isTaken, ...release } = note
    if (!isNewer(release.version, this.source.version)) {
      await remove(this.source.folder)
      return undefined
    }
    if (isTaken) return undefined
    this.note({ ...release, isTaken: true })
    return release
  }

  /** Gives nothing when there is no note, and rejects when it is damaged. */
  private async readNote(): Promise<Note | undefined> {
    const text = await readFile(join(this.source.folder, NOTE), 'utf8').catch(() => undefined)
    if (text === undefined) return undefined
    return { ...readRelease(text), isTaken: (JSON.parse(text) as Note).isTaken === true }
  }

  private note(release: Release & Partial<Note>): void {
    replaceFile(join(this.source.folder, NOTE), JSON.stringify(release))
  }

  private pathOf(release: Release): string {
    return join(this.source.folder, release.file)
  }

  private isThere(release: Release): Promise<boolean> {
    return checkFile(this.pathOf(release), release).then(
      () => true,
      () => false,
    )
  }

  private async request(address: string, options?: HttpRequest) {
    const http = await this.source.http()
    const { headers } = this.source
    const { status, body } = await http.request(address, { headers, timeout: TIMEOUT, ...options })
    if (status === 200) return body
    body.drop()
    throw new Error(`${address} answers ${status}`)
  }

  private async receive(
    address: string,
    path: string,
    size: number,
    onProgress: (percent: number) => void,
  ): Promise<void> {
    const body = await this.request(address)
    const file = await open(path, 'wx', 0o600)
    try {
      for (let received = 0, told = 0; received <= size;) {
        const blocks = await body.read(BLOCK_SIZE)
        if (blocks.length === 0) break
        await file.writev(blocks)
        received += lengthOf(blocks)
        const percent = Math.min(100, (100 * received) / size)
        if (percent < told + 1 && percent < 100) continue
        told = percent
        onProgress(percent)
      }
      await file.sync()
    } finally {
      body.drop()
      await file.close()
    }
  }
}

const lengthOf = (blocks: Buffer[]) => blocks.reduce((length, block) => length + block.length, 0)

async function checkFile(path: string, { size, sha512 }: Release): Promise<void> {
  const found = await lstat(path)
  if (found.size !== size) throw new Error(`The update has ${found.size} bytes in place of ${size}`)
  const hash = createHash('sha512')
  await pipeline(createReadStream(path), hash)
  if (hash.digest('base64') !== sha512) throw new Error('The update is not the file that the feed describes')
}
