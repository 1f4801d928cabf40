import { Category } from '@/renderer/model/contents/Category'
import { either, number, readFields, text } from '@/renderer/utils/fields'
import { RecordStore } from './RecordStore'

interface CategoryRecord {
  id: string
  title: string
  /** Its position in the platform's list. */
  place?: number
  /** Only in records of an earlier format, which are ignored. */
  contentNumber?: string | number
}

/** Stores the categories of the user's library, so that its titles are grouped without a network, too. */
export class CategoryService {
  private static readonly instance = new CategoryService()

  static getInstance(): CategoryService {
    return CategoryService.instance
  }

  private readonly records = new RecordStore<CategoryRecord>('categoryStore', {
    read(stored, damaged) {
      const fields = { id: text, title: text, place: number, contentNumber: either(text, number) }
      const { id, title = '', ...others } = readFields(fields, stored, damaged)
      return id === undefined ? undefined : { id, title, ...others }
    },
  })

  constructor() {
    if (CategoryService.instance) {
      throw new Error('The CategoryService is a singleton class and cannot be created!')
    }
  }

  /** Returns the category as `get` will: without its highlights. */
  async save({ id, title }: Category, place?: number): Promise<Category> {
    await this.records.set(id, { id, title, place })
    return new Category(id, title)
  }

  remove({ id }: Category): Promise<void> {
    return this.records.remove(id)
  }

  async getAll(): Promise<Category[]> {
    const records = (await this.records.getAll()).toSorted((a, b) => (a.place ?? 0) - (b.place ?? 0))
    return records.flatMap((record) => categoryOf(record) ?? [])
  }

  async get(id: string): Promise<Category | null> {
    return categoryOf(await this.records.get(id))
  }
}

function categoryOf(record: CategoryRecord | null): Category | null {
  return record && !record.contentNumber ? new Category(record.id, record.title) : null
}
