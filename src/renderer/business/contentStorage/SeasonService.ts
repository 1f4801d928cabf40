/*
 * Keeps seasons through `CollectionService`, in the form that `seasons` describes, and finds those
 * of one series by reading all of them and comparing `parentId`.
 */
import type { Season } from '@/renderer/model/contents/Season'
import { seasons } from './collection-record'
import { CollectionService, hasDownloads } from './CollectionService'

export class SeasonService extends CollectionService<Season> {
  private static readonly instance = new SeasonService()

  static getInstance(): SeasonService {
    return SeasonService.instance
  }

  constructor() {
    super(seasons, hasDownloads)
    // Still undefined while the static initializer runs, so only that first construction passes.
    if (SeasonService.instance) {
      throw new Error('The SeasonService is a singleton class and cannot be created!')
    }
  }

  async getSeasonsForSerie(serieId: string): Promise<Season[]> {
    return (await this.getAll()).filter(({ parentId }) => parentId === serieId)
  }
}
