/*
 * Builds relative paths, without a leading slash, in which `inPath` keeps a name from outside
 * within its own segment: a catalogue "b/c" becomes "b%2Fc".
 */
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
  // The result of `catalog` is escaped already and must not go through `inPath` again, which would
  // turn its own slashes into %2F.
  articles: (app: string, catalogue: string) => `${vykApi.catalog(app, catalogue)}/articles`,
  article: (app: string, catalogue: string, id: string) =>
    `${vykApi.catalog(app, catalogue)}/articles/${inPath(id)}`,
  category: (app: string, catalogue: string, id: string) =>
    `${vykApi.catalog(app, catalogue)}/categories/${inPath(id)}`,
  season: (app: string, id: string) => `applications/${inPath(app)}/seasons/${inPath(id)}`,
}
