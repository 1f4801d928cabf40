import type { Image } from '@/renderer/model/contents/Content'
import { readFields } from '@/renderer/utils/fields'
import {
  collectionOfRecord,
  recordOfCollection,
  type Collection,
  type CollectionKind,
  type CollectionRecord,
} from './collection-record'
import { DownloadStorage } from './DownloadStorage'
import { storeWithImages } from './images'
import { RecordStore } from './RecordStore'

/** Stores the seasons, the series or the packs of downloaded videos, so that they can be shown without a network. */
export class CollectionService<Kind extends Collection> {
  private readonly records: RecordStore<CollectionRecord>

  constructor(
    private readonly kind: CollectionKind<Kind>,
    /** Whether something on this machine belongs to the collection. */
    private readonly isNeeded: (id: string) => Promise<boolean>,
  ) {
    this.records = new RecordStore(kind.database, {
      read(stored, damaged) {
        const record: Partial<CollectionRecord> = readFields(kind.fields, stored, damaged)
        return record.id === undefined ? undefined : { ...record, id: record.id }
      },
    })
  }

  /** Returns the collection as `get` will, and with its images. */
  async save(collection: Kind): Promise<Kind> {
    const record = recordOfCollection(this.kind, collection)
    const stored = await storeWithImages(this.records, record.id, record, this.kind.hasBanner)
    return collectionOfRecord(this.kind, stored)
  }

  /** Does nothing while the collection `isNeeded`. */
  async remove({ id }: Kind): Promise<void> {
    if (!(await this.isNeeded(id))) await this.records.remove(id)
  }

  async getAll(): Promise<Kind[]> {
    return (await this.records.getAll()).map((record) => collectionOfRecord(this.kind, record))
  }

  getIds(): Promise<string[]> {
    return this.records.getKeys()
  }

  getImage(id: string, image: Image): Promise<string> {
    return this.records.getImage(id, image)
  }

  async get(id: string): Promise<Kind | null> {
    const record = await this.records.get(id)
    return record && collectionOfRecord(this.kind, record)
  }
}

const downloads = new DownloadStorage()

/** Whether any household has a video of the collection, in whatever state its download is. */
export async function hasDownloads(collectionId: string): Promise<boolean> {
  return (await downloads.getVideos(({ parentId }) => parentId === collectionId)).length > 0
}
