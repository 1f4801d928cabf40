import { beforeEach, expect, test, vi } from 'vitest'
import { AccountStatus, AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { AuthenticationService } from '@/renderer/business/authentication/AuthenticationService'
import type { UserRecord } from '@/renderer/business/contentStorage/CurrentUserStorage'
import type { Cadmo } from '@/renderer/business/servicePlatform/vod/Cadmo'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import { Events } from '@/renderer/events'
import { User } from '@/renderer/model/authentication/User'
import { AuthenticationError, type AuthenticationErrorType } from '@/renderer/model/error/AuthenticationError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { NetworkError } from '@/renderer/model/error/NetworkError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { bus } from '@/renderer/utils/bus'
import { expectLines } from '@/testing/expected-lines'
import { createWindowStore } from '../create-window-store'
import { AuthenticationListener } from '../listeners/AuthenticationListener'

const stored: UserRecord = { ...new User('Ana', 'ana@example.org', 'H1', 'PC'), inAllowedCountry: true }

/** What the window did: routes, messages to the main process, events. */
const happened: string[] = []
const take = () => happened.splice(0)
let storedUser: UserRecord | null
let online: boolean
/** The answer of the sign-on service. */
let signOn: () => Promise<true>
/** The platform's answer. */
let account: User

vi.stubGlobal('navigator', {
  get onLine() {
    return online
  },
})
// A service that fails is asked again after seconds, which pass at once here.
const { setTimeout: later } = globalThis
vi.stubGlobal('setTimeout', (act: () => void) => later(act))
const told = [IPCEvents.APP_READY, IPCEvents.CHANGE_ACCOUNT] as string[]
vi.stubGlobal('window', {
  shell: {
    send: (channel: string) => told.includes(channel) && happened.push(channel),
    sendSync: () => undefined,
    callSync: () => '/videos',
  },
})

const navigation = {
  path: '/welcome',
  goTo: (path: string) => void happened.push((navigation.path = path)),
}
const service = AuthenticationService.getInstance()
service.setConfig({
  quorixTranslator: {
    authenticateImpl: () => signOn(),
    logout: async () => undefined,
    forgetSignOn: async () => void happened.push('credentials'),
  },
  currentStore: {
    getCurrentUser: async () => storedUser,
    saveCurrentUser: async (user) => (storedUser = { ...user }),
    deleteCurrentUser: async () => void (storedUser = null),
  },
})
vi.spyOn(ContentApiFactory.getInstance(), 'initialize').mockReturnValue({
  getUserInfo: async () => account,
  getNetworkInfo: async () => true,
} as Partial<Cadmo> as Cadmo)

bus.$on(Events.REFRESH_VIDEO, () => happened.push('refresh'))
bus.$on(Events.ERROR, () => happened.push('told'))
bus.$on(Events.VYK_MAINTENANCE_ENTER, () => happened.push('maintenance'))
// There is no database here.
expectLines('the sign-in failed', 'indexedDB is not defined')

const store = createWindowStore(service, navigation)
new AuthenticationListener(store).subscribeEvents()
const state = () => store.getters['Authentication/authenticationState']
const user = () => store.getters['Authentication/currentUser']

beforeEach(async () => {
  online = true
  signOn = async () => true
  account = new User('Ana', 'ana@example.org', 'H1', 'PC')
  await store.dispatch('Authentication/disconnect')
  storedUser = { ...stored }
  take()
})

test('without a stored user the window is ready at once', async () => {
  storedUser = null
  await store.dispatch('Authentication/init')
  await expect.poll(take).toEqual([IPCEvents.APP_READY])
  expect([state(), user()]).toEqual([AuthentState.Disconnected, undefined])
  expect(store.state.Authentication.isFindingUser).toBe(false)
})

test('without a network the stored user stays, and no sign-in is tried', async () => {
  online = false
  await store.dispatch('Authentication/init')
  await expect.poll(take).toEqual([IPCEvents.APP_READY])
  expect(state()).toBe(AuthentState.Disconnected)
  expect(user()).toEqual({ ...stored, inAllowedCountry: false })
})

test.each([
  ['a valid sign-on', async (): Promise<true> => true, ['refresh', '/myvideos'], AuthentState.Connected],
  ['no network', failing(new NetworkError({ code: 600 })), ['/welcome_offline'], AuthentState.Disconnected],
  ['a failure', failing(new Error('no')), ['/welcome', 'told'], AuthentState.Disconnected],
  ['an ended sign-on', refusing(1), ['/welcome', 'credentials'], AuthentState.Disconnected],
  ['a blocked account', refusing(2), ['/welcome', 'credentials', 'told'], AuthentState.Disconnected],
  ['a maintenance', failing(new MaintenanceError({})), ['maintenance'], AuthentState.Disconnected],
])('with %s the stored user goes on from there', async (_name, answer, expected, end) => {
  signOn = answer
  await store.dispatch('Authentication/init')
  await expect.poll(() => happened).toEqual(expected)
  expect([state(), user()?.identity, storedUser?.identity]).toEqual([end, 'Ana', 'Ana'])
})

test('a start that finds no network asks no further, but shows at once what is here', async () => {
  const asked = vi.fn(failing(new NetworkError({ code: 600 })))
  signOn = asked
  await store.dispatch('Authentication/init')
  await expect.poll(take).toEqual(['/welcome_offline'])
  expect(asked).toHaveBeenCalledOnce()
})

function failing(error: Error): () => Promise<true> {
  return () => Promise.reject(error)
}

function refusing(code: AuthenticationErrorType): () => Promise<true> {
  return failing(new AuthenticationError({ code }))
}

test('a login link for the signed-in user only brings him back from the welcome screen', async () => {
  await store.dispatch('Authentication/goOnline')
  take()
  navigation.path = '/player/V1'
  await store.dispatch('Authentication/loginCurrentUser')
  await store.dispatch('Authentication/goOnline')
  expect([state(), take()]).toEqual([AuthentState.Connected, []])
  navigation.path = '/welcome'
  await store.dispatch('Authentication/loginCurrentUser')
  expect([state(), take()]).toEqual([AuthentState.Connected, ['/myvideos']])
})

test('who asks twice for a sign-in has one', async () => {
  const { dispatch } = store
  await Promise.all([dispatch('Authentication/goOnline'), dispatch('Authentication/goOnline')])
  expect([state(), take()]).toEqual([AuthentState.Connected, ['refresh', '/myvideos']])
})

test('who goes offline during a sign-in stays offline when it ends', async () => {
  let answer: (valid: true) => void = () => undefined
  signOn = () => new Promise((resolve) => (answer = resolve))
  const signIn = store.dispatch('Authentication/goOnline')
  await expect(service.signout()).rejects.toThrow('Cannot change to disconnecting state from : 1')
  await store.dispatch('Authentication/goOffline')
  answer(true)
  await signIn
  expect([state(), take()]).toEqual([AuthentState.Offline, ['refresh', '/offline']])
})

test('a film goes on when its user goes offline, and when a link signs him in again or fails to', async () => {
  await store.dispatch('Authentication/goOnline')
  take()
  navigation.path = '/player/V1'
  await store.dispatch('Authentication/goOffline')
  expect([state(), take()]).toEqual([AuthentState.Offline, []])
  await store.dispatch('Authentication/loginCurrentUser')
  await expect.poll(state).toBe(AuthentState.Connected)
  for (const error of [new Error('no'), new NetworkError({ code: 600 }), new MaintenanceError({})]) {
    await store.dispatch('Authentication/goOffline')
    const asked = vi.fn(failing(error))
    signOn = asked
    await store.dispatch('Authentication/loginCurrentUser')
    await expect.poll(() => asked).toHaveBeenCalled()
    await expect.poll(state).toBe(AuthentState.Offline)
  }
  expect(take()).toEqual([])
})

test('another account begins with a sign-out; a lost session forgets the user too', async () => {
  await store.dispatch('Authentication/goOnline')
  expect(storedUser).toMatchObject({
    identity: 'Ana',
    status: AccountStatus.REGISTERED,
    inAllowedCountry: true,
  })
  take()
  await store.dispatch('Authentication/goLogin')
  expect(take()).toEqual(['/welcome', IPCEvents.CHANGE_ACCOUNT])
  expect([state(), user(), storedUser]).toEqual([AuthentState.Disconnected, undefined, null])

  await store.dispatch('Authentication/goOnline')
  await store.dispatch('Authentication/lostQuorixCookie')
  expect([state(), user(), storedUser]).toEqual([AuthentState.Disconnected, undefined, null])
})

test('who closes the message of a suspended user puts him offline', async () => {
  account = new User('Ana', 'ana@example.org', 'H1', 'PC', AccountStatus.SUSPENDED)
  let close = () => {}
  const messages = MessageOverlayService.getInstance()
  vi.spyOn(messages, 'warn').mockImplementation(() => new Promise((resolve) => (close = resolve)))
  await store.dispatch('Authentication/goOnline')
  expect(state()).toBe(AuthentState.Connected)
  close()
  await expect.poll(state).toBe(AuthentState.Offline)
})
