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

/** The collections of the videos on this machine, so that these can be shown in their place without a network. */
export class CollectionService<Kind extends Collection> {
  private readonly records: RecordStore<CollectionRecord>

  constructor(
    private readonly kind: CollectionKind<Kind>,
    /** Something on this machine belongs to the collection. */
    private readonly isNeeded: (id: string) => Promise<boolean>,
  ) {
    this.records = new RecordStore(kind.database, {
      read(stored, damaged) {
        const record: Partial<CollectionRecord> = readFields(kind.fields, stored, damaged)
        return record.id === undefined ? undefined : { ...record, id: record.id }
      },
    })
  }

  /** Gives the collection as it will be read, without what is not stored, and with its images. */
  async save(collection: Kind): Promise<Kind> {
    const record = recordOfCollection(this.kind, collection)
    const stored = await storeWithImages(this.records, record.id, record, this.kind.hasBanner)
    return collectionOfRecord(this.kind, stored)
  }

  /** Leaves the collection while it is needed. */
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

/** Of any household, and in any state. */
export async function hasDownloads(collectionId: string): Promise<boolean> {
  return (await downloads.getVideos(({ parentId }) => parentId === collectionId)).length > 0
}
