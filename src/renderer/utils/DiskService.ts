import type { PageOperations, PageShell } from '@/shell/types'
import { log } from './log'

export type DiskUsage = ReturnType<PageOperations['disk.usage']>

/** What the window knows of the user's disks, and the folder chooser. */
export class DiskService {
  private static readonly instance: DiskService = new DiskService()

  static getInstance(): DiskService {
    return DiskService.instance
  }

  constructor() {
    if (DiskService.instance) {
      throw new Error('The DiskService is a singleton class and cannot be created!')
    }
  }

  /** Space in bytes of the disk that holds the path, or its nearest existing parent. Fails for a relative path. */
  async usage(path: string): Promise<DiskUsage> {
    return shell().call('disk.usage', path)
  }

  /** One existing folder, or nothing when the user gave up. */
  async openFolderSelectionDialog(startFolder?: string): Promise<string | undefined> {
    return shell().call('dialog.chooseFolder', startFolder)
  }

  /**
   * Asks where a moved download folder now lies. The user can choose that folder, or the one of the video in it,
   * whose name holds `folderName`.
   */
  async openFindFolderDialog(searchPath: string, folderName: string): Promise<string | undefined> {
    const chosen = await this.openFolderSelectionDialog(searchPath)
    return chosen?.includes(folderName) ? parentOf(chosen) : chosen
  }

  exists(path: string): boolean {
    return test('disk.exists', path)
  }

  /** Like `exists`, but the window does not stand still while a disk thinks. */
  async hasReturned(path: string): Promise<boolean> {
    return Promise.resolve(shell().call('disk.exists', path)).catch(() => false)
  }

  canWrite(path: string): boolean {
    const writable = test('disk.canWrite', path)
    if (!writable) log.error(`${path} ${this.exists(path) ? 'is read-only' : 'does not exist'}`)
    return writable
  }
}

function shell(): PageShell {
  if (!window.shell) throw new Error('This page has no access to the disks')
  return window.shell
}

/** False also for a path that the shell rejects. */
function test(operation: 'disk.exists' | 'disk.canWrite', path: string): boolean {
  try {
    return shell().callSync(operation, path)
  } catch {
    return false
  }
}

/** The top of a disk is its own parent: "/", "C:\". */
function parentOf(folder: string): string {
  const lastStep = shell().system === 'win32' ? /(?<=[\\/])[^\\/]+[\\/]*$/ : /(?<=\/)[^/]+\/*$/
  const parent = folder.replace(lastStep, '')
  return /^([a-z]:)?[\\/]$/i.test(parent) ? parent : parent.slice(0, -1)
}
