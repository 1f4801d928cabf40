/*
 * Plays two starts of the window on one database, to check which parameters outlive a store. The
 * first store changes a preference by an action, another by a mutation, and the search text. Once
 * the database holds the change, a second store is made and must come up with the preferences but
 * an empty search.
 */
import { expect, test } from 'vitest'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import { PreferenceStorage } from '@/renderer/business/preference/PreferenceStorage'
import { clearDatabase } from '@/renderer/testing/clear-database'
import { expectLines } from '@/testing/expected-lines'
import { createWindowStore } from './create-window-store'

const start = () =>
  createWindowStore(AuthenticationService.getInstance(), { path: '/', goTo: () => undefined })

test('what the user prefers is as he left it at the next start, and his search is not', async () => {
  await clearDatabase('preferenceStore')
  const store = start()
  // Changes are stored only after the restoring is done, so nothing may be changed earlier.
  await store.restored
  expectLines('The menu was not changed')
  await store.dispatch('Parameters/sortContent', { sort: 'alpha' })
  store.commit('Parameters/enableSubtitles', true)
  store.commit('Parameters/setSearchPattern', 'Ida')
  const defaults = start().state.Parameters.global
  // Saving runs in the background after a change, so the test asks the database until it has the
  // new order.
  await expect.poll(() => new PreferenceStorage().restore(defaults)).toMatchObject({ sort: 'alpha' })

  const next = start()
  // Read before the restoring ends: the stored values must arrive in this same object, since
  // components hold it.
  const preferences = next.getters['Parameters/getGlobalParameters']
  await next.restored
  expect(preferences).toMatchObject({ sort: 'alpha', subtitles: { enabled: true } })
  expect(next.getters['Parameters/searchPattern']).toBe('')
})
