import { http } from '@/renderer/business/http/HttpClient'
import type { TvInit } from '../tvinit/TvInit'
import { inPath } from './platform-calls'

/** Paths of the content service. `app` is the application that serves the user. */
export const vykApi = {
  about: () => 'about',
  users: () => 'users',
  userInfo: (family: string) => `auth/accountToken?applicationFamily=${family}`,
  networkInfo: () => 'auth/accountToken/network-info',
  logError: (app: string) => `auth/accountToken/applications/${inPath(app)}/logs/errors`,
  catalogs: (app: string) => `applications/${inPath(app)}/catalogs`,
  catalog: (app: string, catalogue: string) =>
    `auth/accountToken/applications/${inPath(app)}/my-videos/catalogs/${inPath(catalogue)}`,
  articles: (app: string, catalogue: string) => `${vykApi.catalog(app, catalogue)}/articles`,
  article: (app: string, catalogue: string, id: string) =>
    `${vykApi.catalog(app, catalogue)}/articles/${inPath(id)}`,
  category: (app: string, catalogue: string, id: string) =>
    `${vykApi.catalog(app, catalogue)}/categories/${inPath(id)}`,
  season: (app: string, id: string) => `applications/${inPath(app)}/seasons/${inPath(id)}`,
}

/** Sends requests to the content service in the name of the signed-in user. */
export class ContentApi {
  constructor(
    private readonly baseUrl: string,
    readonly tvInit: TvInit,
  ) {}

  addressOf(path: string): string {
    return `${this.baseUrl}/${path}`
  }

  /** The answer's body. `headers` take the place of the token. */
  async get<Answer>(path: string, headers = this.tvInit.getAuthHeaders()): Promise<Answer | undefined> {
    const { data } = await http.send({ url: this.addressOf(path), headers })
    return data as Answer | undefined
  }

  async post(path: string, body: object): Promise<void> {
    const headers = this.tvInit.getAuthHeaders()
    await http.send({ method: 'POST', url: this.addressOf(path), headers, body, withCredentials: true })
  }
}
