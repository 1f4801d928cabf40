/*
 * Reads a whole library through Catalogue from a stubbed platform. The stub looks up each body in
 * the shared answers, which are rebuilt before every test, so a test replaces one entry and sees
 * what that costs the user.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { User } from '@/renderer/model/authentication/User'
import { TvInit } from '../tvinit/TvInit'
import { Catalogue } from './catalogue'
import { PlatformApi } from './PlatformApi'

const user = new User('Ana', '', 'H1', 'PC')
const film = { id: 'A', type: 'VIDEO', orderInfo: { eligibleTerminalModels: ['PC_WIN'] } }

/** Bodies by the end of the address. */
let answers: Record<string, unknown>

beforeEach(() => {
  answers = {
    catalogs: [{ id: 'C', advisory: 'ALLPUBLIC' }],
    C: { nature: 'COMPOSITE', categories: [{ id: 'K', title: 'Films' }] },
    K: { articles: { items: [film] } },
    articles: [film],
  }
  vi.stubGlobal('window', {})
  vi.stubGlobal('fetch', async (url: string) => {
    // The last part of the path is the key: an address ending in /catalogs/C/categories/K gets the
    // answer K.
    const body = answers[url.split('/').at(-1)!]
    // Texts go out as they are, which allows HTML and an empty body.
    return new Response(typeof body === 'string' ? body : JSON.stringify(body))
  })
})

/**
 * A new Catalogue for each read, so no catalogue id is kept from an earlier test.
 */
const read = () =>
  new Catalogue(new PlatformApi('https://platform', new TvInit({})), {
    movieDuration: 120,
    episodeDuration: 60,
  }).getAllContents(user)

test.each([
  ['<html>Oops</html>', 'articles'],
  [{ message: 'Oops' }, 'articles'],
  ['', 'articles'],
  ['<html>Oops</html>', 'C'],
  [{ nature: 'COMPOSITE', categories: false }, 'C'],
  [{ message: 'Oops' }, 'C'],
  ['<html>Oops</html>', 'K'],
  [{ message: 'Oops' }, 'K'],
])('%j in the place of %s is a failure, not an empty library', async (body, place) => {
  answers[place] = body
  vi.useFakeTimers()
  // Attached before the timers run, so that the rejection already has a handler when it comes.
  const outcome = expect(read()).rejects.toThrow(/answer|no data/)
  await vi.runAllTimersAsync()
  await outcome
  vi.useRealTimers()
})

test.each([
  ['K', { name: 'Films', nbArticles: 1 }],
  ['C', { id: 'K', title: 'Films', nbArticles: 1 }],
])('a category that %s answers without its articles costs no title', async (place, body) => {
  // In the second row the catalogue has no nature and so counts as its own only category, K. In
  // both rows film A can come only from the list of articles.
  answers[place] = body
  const { categories, videos } = await read()
  expect(categories.map(({ id }) => id)).toEqual(['K'])
  expect(videos.map(({ id }) => id)).toEqual(['A'])
})

test('a category without an id costs nothing but itself', async () => {
  // The null and the entry without an id are dropped before any category is requested, which
  // leaves K.
  answers['C'] = {
    nature: 'COMPOSITE',
    categories: [{ title: 'Sans nom' }, null, { id: 'K', title: 'Films' }],
  }
  const { categories, videos } = await read()
  expect(categories.map(({ id }) => id)).toEqual(['K'])
  expect(videos).toMatchObject([{ id: 'A', categoryId: 'K' }])
})
