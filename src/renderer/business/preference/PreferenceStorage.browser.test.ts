/*
 * Checks what the preference storage writes to IndexedDB and what it gives back. The tests open
 * the database the storage uses, so one can look at the raw record and the other can plant a
 * spoilt one. Emptying it before each test keeps their records apart.
 */
import { clear, get, set } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { openDatabase } from '@/renderer/business/contentStorage/database'
import { ParametersStore } from '@/renderer/model/parameters/ParametersStore'
import { log } from '@/renderer/utils/log'
import { PreferenceStorage } from './PreferenceStorage'

const database = openDatabase('preferenceStore')
const defaults = () => new ParametersStore('/videos', '/videos/wnx').global
beforeEach(() => clear(database))

test('preferences outlive the run, and nothing else of the state does', async () => {
  const storage = new PreferenceStorage()
  expect(await storage.restore(defaults())).toEqual(defaults())
  // IndexedDB can't clone a Vue proxy, so `save` succeeds only if it hands the store plain copies.
  const parameters = reactive(new ParametersStore('/videos', '/videos/wnx'))
  parameters.global.sort = 'alpha'
  parameters.global.consent.enabled = false
  parameters.session.searchPattern = 'Ida'
  await storage.save(parameters.global)
  expect(await get('preferences', database)).toEqual({ Parameters: { global: parameters.global } })
  // A new instance stands for the next start: nothing held in the first one can help.
  expect(await new PreferenceStorage().restore(defaults())).toEqual(parameters.global)
})

test('what a stored record lacks or has lost is as at the first start', async () => {
  const errors = vi.spyOn(log, 'error').mockImplementation(() => undefined)
  const global = {
    sort: 'by colour',
    display: { alwaysOnTop: true },
    audio: null,
    download: { folder: '/films' },
  }
  await set('preferences', { Parameters: { global } }, database)
  expect(await new PreferenceStorage().restore(defaults())).toEqual({
    ...defaults(),
    display: { normalDisplayMode: true, alwaysOnTop: true },
    download: { folder: '/films' },
  })
  await set('preferences', 'nonsense', database)
  expect(await new PreferenceStorage().restore(defaults())).toEqual(defaults())
  // The spy counts over both restores, which together may log one error.
  expect(errors).toHaveBeenCalledTimes(1)
})
