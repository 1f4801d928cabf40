import { Category } from '@/renderer/model/contents/Category'
import { either, number, readFields, text } from '@/renderer/utils/fields'
import { RecordStore } from './RecordStore'

interface CategoryRecord {
  id: string
  title: string
  /** Only in records of an earlier format, which do not count. */
  contentNumber?: string | number
}

/** The categories of the user's library, so that it is in order without a network. */
export class CategoryService {
  private static readonly instance = new CategoryService()

  static getInstance(): CategoryService {
    return CategoryService.instance
  }

  private readonly records = new RecordStore<CategoryRecord>('categoryStore', {
    read(stored, damaged) {
      const fields = { id: text, title: text, contentNumber: either(text, number) }
      const { id, title = '', contentNumber } = readFields(fields, stored, damaged)
      return id === undefined ? undefined : { id, title, contentNumber }
    },
  })

  constructor() {
    if (CategoryService.instance) {
      throw new Error('The CategoryService is a singleton class and cannot be created!')
    }
  }

  /** Gives the category as it will be read: without its highlights. */
  async save({ id, title }: Category): Promise<Category> {
    await this.records.set(id, { id, title })
    return new Category(id, title)
  }

  remove({ id }: Category): Promise<void> {
    return this.records.remove(id)
  }

  async getAll(): Promise<Category[]> {
    return (await this.records.getAll()).flatMap((record) => categoryOf(record) ?? [])
  }

  async get(id: string): Promise<Category | null> {
    return categoryOf(await this.records.get(id))
  }
}

function categoryOf(record: CategoryRecord | null): Category | null {
  return record && !record.contentNumber ? new Category(record.id, record.title) : null
}
