/*
 * Stores packs through one shared instance. A pack's record is removed only when no recorded video
 * of any household belongs to it.
 */
import type { Pack } from '@/renderer/model/contents/Pack'
import { packs } from './collection-record'
import { CollectionService, hasDownloads } from './CollectionService'

export class PackService extends CollectionService<Pack> {
  private static readonly instance = new PackService()

  static getInstance(): PackService {
    return PackService.instance
  }

  constructor() {
    super(packs, hasDownloads)
    // During the first construction the static field is still unset, so only later ones throw.
    if (PackService.instance) throw new Error('The PackService is a singleton class and cannot be created!')
  }
}
