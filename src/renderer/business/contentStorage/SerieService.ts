/*
 * Keeps series through `CollectionService`; the check it passes on tells whether a stored season
 * names the series as its parent.
 */
import type { Serie } from '@/renderer/model/contents/Serie'
import { series } from './collection-record'
import { CollectionService } from './CollectionService'
import { SeasonService } from './SeasonService'

export class SerieService extends CollectionService<Serie> {
  private static readonly instance = new SerieService()

  static getInstance(): SerieService {
    return SerieService.instance
  }

  constructor() {
    // Asked anew at each call, so seasons must be removed before their series.
    super(series, async (id) => (await SeasonService.getInstance().getSeasonsForSerie(id)).length > 0)
    if (SerieService.instance) throw new Error('The SerieService is a singleton class and cannot be created!')
  }
}
