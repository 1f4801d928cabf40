import type { HttpRequest } from '@/renderer/business/http/HttpClient'
import type { User } from '@/renderer/model/authentication/User'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import { log } from '@/renderer/utils/log'
import { takingTurns } from '@/renderer/utils/turns'
import { failureRecord } from '../logger/VykLogRecord'
import { VykLoggerService } from '../logger/VykLoggerService'
import { refusalOf } from '../platform-refusal'
import { untilAnswered } from '../until-answered'
import {
  CatalogueMapping,
  createCategory,
  type CategoryContents,
  type MappingSettings,
} from './CatalogueMapping'
import { assembleLibrary } from './library'
import { logging, reporting } from './platform-calls'
import {
  recordsOf,
  textOf,
  type ArticleItem,
  type CatalogueAnswer,
  type CategoryAnswer,
  type CategoryEntry,
} from './platform-items'
import type { PlatformApi } from './PlatformApi'
import { vykApi } from './vyk-api'

interface ReadCategory {
  entry: CategoryEntry
  answer: CategoryAnswer
}

/** Milliseconds. The lists of all categories are asked for at once, and wait for one another. */
const LIST_LIMIT = 120_000

/** The catalogue for all audiences, by application: each has catalogues of its own. */
export type CatalogIds = Map<string, Promise<string>>

/** Reads what the platform has for a user. */
export class Catalogue {
  constructor(
    private readonly api: PlatformApi,
    private readonly settings: MappingSettings,
    private readonly catalogIds: CatalogIds = new Map(),
  ) {}

  /** Asked for once. */
  getCatalogId({ application }: User): Promise<string> {
    const known = this.catalogIds.get(application)
    if (known) return known
    const asked = logging('Cadmo - getCatalogId ', () => this.fetchCatalogId(application))
    this.catalogIds.set(application, asked)
    asked.catch(() => this.catalogIds.delete(application))
    return asked
  }

  private async fetchCatalogId(application: string): Promise<string> {
    const find = (catalogues: { id: string; advisory?: string }[] | undefined) => {
      const found = recordsOf(catalogues).find(({ advisory }) => advisory === 'ALLPUBLIC')
      if (!found) throw new Error('Not found catalog with advisory ALLPUBLIC')
      return found.id
    }
    const id = await this.ask(vykApi.catalogs(application), find, {})
    log.info('Cadmo-getCatalogId - Catalog id : ', id)
    return id
  }

  /** The whole library: requests all categories at once, then the list of all the user's articles. */
  async getAllContents(user: User): Promise<ContentStore> {
    const { application } = user
    const catalogue = await this.getCatalogId(user)
    let path = vykApi.catalog(application, catalogue)
    return reporting(
      async () => {
        const read = await this.readCategories(await this.ask(path, asCatalogue), user)
        path = vykApi.articles(application, catalogue)
        const mapping = new CatalogueMapping(user, this.settings)
        // The categories are mapped while the long list of articles loads: earlier, they would delay each other's
        // answers.
        const [articles, contents] = await Promise.all([
          this.ask(path, expectList<ArticleItem>),
          contentsOf(read, mapping),
        ])
        const categories = read.map(({ entry }) => createCategory(entry))
        return assembleLibrary(mapping, categories, contents, articles)
      },
      (error) => this.report(error, user, path),
    )
  }

  /** Each category as the catalogue announces it, with what it holds. */
  private async readCategories(catalogue: CatalogueAnswer | undefined, user: User): Promise<ReadCategory[]> {
    if (!catalogue || catalogue.nature === 'EMPTY') return []
    if (catalogue.nature === 'COMPOSITE') {
      // A category without an id can't be requested; its titles come with the user's articles.
      const entries = recordsOf(catalogue.categories)
        .map((entry) => ({ ...entry, id: textOf(entry.id) ?? '' }))
        .filter(({ id }) => id)
      return Promise.all(
        entries.map(async (entry) => ({ entry, answer: await this.getCategory(entry.id, user) })),
      )
    }
    // The catalogue is its own and only category.
    const { id, title, nbArticles } = catalogue
    return [{ entry: { id: textOf(id) ?? '', title, nbArticles }, answer: catalogue }]
  }

  private async getCategory(categoryId: string, user: User): Promise<CategoryAnswer> {
    const path = vykApi.category(user.application, await this.getCatalogId(user), categoryId)
    return reporting(
      () => this.ask(path, (answer: CategoryAnswer | undefined) => asCategory(answer, categoryId)),
      (error) => this.report(error, user, path),
    )
  }

  /** What `read` makes of the answer. One missing list would cost the user his whole library. */
  private ask<Answer extends object, Result>(
    path: string,
    read: (answer: Answer | undefined) => Result,
    headers?: HttpRequest['headers'],
  ): Promise<Result> {
    return untilAnswered(
      async (isLast) =>
        read(await this.api.get<Answer>(path, { headers, timeLimit: LIST_LIMIT, isAskedFor: isLast })),
      this.api.tvInit.signal,
    )
  }

  /** The platform's item of one title, with its texts. */
  async getArticle(id: string, user: User, isAskedFor?: boolean): Promise<ArticleItem | undefined> {
    const path = vykApi.article(user.application, await this.getCatalogId(user), id)
    return this.api.get<ArticleItem>(path, { isAskedFor })
  }

  /** A season that the user has not ordered. `VodErrorHandler` ignores its address: an expired token is not renewed. */
  getOfferedSeason(id: string, user: User): Promise<ArticleItem | undefined> {
    return this.api.get<ArticleItem>(vykApi.season(user.application, id))
  }

  private report(error: unknown, user: User, path: string): void {
    VykLoggerService.getInstance().logForUser(failureRecord(error, this.api.addressOf(path)), user)
  }
}

async function contentsOf(read: ReadCategory[], mapping: CatalogueMapping): Promise<CategoryContents[]> {
  const turn = takingTurns()
  const contents: CategoryContents[] = []
  for (const { entry, answer } of read) {
    await turn()
    contents.push(mapping.getContentsFromCategoryResponse(answer, entry.id))
  }
  return contents
}

function asCatalogue(answer: CatalogueAnswer | undefined): CatalogueAnswer | undefined {
  if (answer?.nature === 'COMPOSITE') expectList(answer.categories)
  else if (answer && answer.nature !== 'EMPTY') asCategory(answer, textOf(answer.id))
  return answer
}

/** It may leave its articles out: the list of all the user's titles has them, too. A refusal is no category. */
function asCategory(answer: CategoryAnswer | undefined, id = ''): CategoryAnswer {
  if (!answer || refusalOf(answer).message !== undefined)
    throw new Error(`no data in result for category ${id}`)
  return answer
}

/** Throws when the list is missing: the answer is a failure then, not an empty library. */
function expectList<Item extends object>(list: Item[] | undefined): Item[] {
  if (!Array.isArray(list)) throw new Error('The answer holds no list')
  return recordsOf(list)
}
