/*
 * Runs the plug-in in a browser against a media host that serves the manifest, the certificate and
 * the licences. Most tests obtain a licence whose policy travels in the request's address, then
 * read or remove it by its session id. The last ones put a hand-made module in place of the
 * browser's, for event orders and failures that they need to control. The plug-in is one shared
 * object, so its spies, module version and certificate address are set anew before each test.
 */
import { beforeEach, expect, inject, test, vi } from 'vitest'
import { installDecryptionModule } from '@/shell/chromium/decryption'
import { KeySystem } from './licences/key-system'
import { PersistentLicensePlugin as plugin, type LicenceFailure } from './PersistentLicensePlugin'

const host = inject('mediaHost')
const day = 86_400_000
const inAWeek = Date.now() + 7 * day

/** As the download engine finds it in the title's manifest. */
const pssh = await fetch(`${host}/media/lighthouse/manifest.mpd`)
  .then((answer) => answer.text())
  .then((manifest) => /<cenc:pssh>(.*)<\/cenc:pssh>/.exec(manifest)![1]!)

/**
 * The policy tells the test server which licence to give, or how to refuse.
 */
const obtain = (policy: object) =>
  plugin.createPersistentSession({
    pssh,
    serverURL: `${host}/licence?policy=${encodeURIComponent(JSON.stringify(policy))}`,
    httpRequestHeaders: { tv_token: 'Bearer secret' },
  })

/**
 * Opens a stored session without the plug-in's own methods, as a player would hold it.
 */
const openSession = async (sessionId: string) => {
  const keySystem = await KeySystem.open(plugin.requestKeySystemAccess, 'com.widevine.alpha', {
    videoCapabilities: [{ contentType: 'video/mp4;codecs="avc1.640015"' }],
    sessionTypes: ['persistent-license'],
  })
  return keySystem.loadSession(sessionId)
}

beforeEach(() => {
  // Comes first, because it would also take away the log spies set below. It gives back the real
  // `fetch` and `requestKeySystemAccess` that some tests replace.
  vi.restoreAllMocks()
  for (const level of ['debug', 'warn', 'error'] as const)
    vi.spyOn(plugin.log, level).mockImplementation(() => undefined)
  installDecryptionModule('1.0.0')
  // Set each time, since the first test clears it.
  plugin.serverCertificateUrl = `${host}/certificate`
})

test('without its certificate the module asks the licence server for it', async () => {
  plugin.serverCertificateUrl = undefined
  // The manifest was fetched when the file loaded, so it is not among the two requests counted:
  // one for the certificate, one for the licence.
  const requests = vi.spyOn(window, 'fetch')
  expect(await obtain({ type: 'usable', until: inAWeek })).toMatchObject({ expirationDate: inAWeek })
  expect(requests).toHaveBeenCalledTimes(2)
})

// `NaN` stands for a licence without an end, and `toEqual` treats two of them as equal.
test.each([
  ['ends', { type: 'usable', until: inAWeek }, inAWeek],
  ['never ends', { type: 'usable', until: null }, NaN],
  ['has ended', { type: 'expired', since: 1_700_000_000_000 }, 1_700_000_000_000],
])('a licence that %s is kept, read and removed', async (_, policy, expirationDate) => {
  const record = await obtain(policy)
  expect(record).toEqual({ sessionId: expect.stringMatching(/.+/), expirationDate })
  // An ended licence that is still stored has an empty status and its real end. "expired" with 0
  // is the answer once nothing can be read under the id, as after the removal below.
  expect(await plugin.getLicenseInfo(record.sessionId)).toEqual({ status: '', expirationDate })

  expect(await plugin.removePersistentSession(record)).toBe(record.sessionId)
  expect(await plugin.getLicenseInfo(record.sessionId)).toEqual({ status: 'expired', expirationDate: 0 })
})

// An unknown end becomes the current time less one second. If the clock shows 10,000 before the
// call and 10,050 after it, anything from 9,000 to 9,050 passes.
test('a licence whose end the module does not know counts as ended', async () => {
  const before = Date.now()
  const { expirationDate } = await obtain({ type: 'usable', until: 0 })
  expect(expirationDate).toBeGreaterThanOrEqual(before - 1000)
  expect(expirationDate).toBeLessThanOrEqual(Date.now() - 1000)
})

test('keys that this machine may not show give no session', async () => {
  // This case resolves instead of rejecting, so callers have to look for the empty session id.
  expect(await obtain({ type: 'output-restricted' })).toEqual({ sessionId: '', expirationDate: -1 })
})

test('a refusal tells its status, and keeps the token to itself', async () => {
  // Both handlers go to one `then`, so the error from `expect.fail` is not caught by the second
  // one and fails the test.
  const failure: LicenceFailure = await obtain({
    type: 'refused',
    status: 403,
    code: 2336,
    message: 'No',
  }).then(
    () => expect.fail('licensed'),
    (error) => error,
  )
  // The error carries the HTTP status; the code 2336 and the message from the server's answer do
  // not appear in it.
  expect(failure.error).toEqual({
    code: 6007,
    message: 'The licence server refuses with the HTTP status 403',
  })
  // `obtain` sends the token "Bearer secret" in a header, so a failure or log entry that included
  // the headers would show up here.
  expect(JSON.stringify([failure, vi.mocked(plugin.log.error).mock.calls])).not.toContain('secret')
})

test('a renewal leaves the old licence alone until it is removed', async () => {
  const old = await obtain({ type: 'usable', until: inAWeek })
  // A renewal is a second session with an id of its own. Ends a day apart show which of the two is
  // being read.
  const renewed = await obtain({ type: 'usable', until: inAWeek + day })
  expect((await plugin.getLicenseInfo(old.sessionId)).expirationDate).toBe(inAWeek)
  await plugin.removePersistentSession(old)
  expect((await plugin.getLicenseInfo(renewed.sessionId)).expirationDate).toBe(inAWeek + day)
})

test('a session that is open elsewhere can be neither read nor removed until it is closed', async () => {
  const record = await obtain({ type: 'usable', until: inAWeek })
  const playing = await openSession(record.sessionId)
  // The two operations fail differently: reading rejects, while removing resolves with a record
  // that holds the error.
  await expect(plugin.getLicenseInfo(record.sessionId)).rejects.toThrow('QuotaExceededError')
  expect(await plugin.removePersistentSession(record)).toMatchObject({ error: { code: 6005 } })
  expect(vi.mocked(plugin.log.warn).mock.lastCall!.join(' ')).toContain(
    `Failed to load session ${record.sessionId}: `,
  )

  // The closing is not awaited, so the read below may start while it is still under way and has to
  // succeed all the same.
  void playing.close()
  expect((await plugin.getLicenseInfo(record.sessionId)).expirationDate).toBe(inAWeek)
})

test('a licence counts as lost when an updated module cannot read it, and only then', async () => {
  const record = await obtain({ type: 'usable', until: inAWeek })
  installDecryptionModule('2.0.0')
  expect(await plugin.getLicenseInfo(record.sessionId)).toEqual({ status: 'expired', expirationDate: 0 })
  // Finding the licence again shows that the failed read under 2.0.0 did not delete it.
  installDecryptionModule('1.1.0')
  expect((await plugin.getLicenseInfo(record.sessionId)).expirationDate).toBe(inAWeek)
})

/** Gives the plug-in a module with this one session in place of the browser's. */
function useModule(session: object): EventTarget {
  // Later spreads win, so a test passes only the members it wants to change. By default loading
  // succeeds, but no key status is ever reported.
  const native = Object.assign(new EventTarget(), {
    ...{ sessionId: '1', expiration: NaN, keyStatuses: new Map(), closed: Promise.resolve() },
    ...{ load: async () => true, generateRequest: async () => undefined, close: async () => undefined },
    ...session,
  })
  const keys = { createSession: () => native, setServerCertificate: async () => true }
  vi.spyOn(plugin, 'requestKeySystemAccess').mockResolvedValue({ createMediaKeys: async () => keys } as never)
  return native
}

test('a session that never tells its keys leaves the end of its licence open', async () => {
  useModule({})
  // -1 says that the end is unknown, unlike `NaN` for no end and 0 for a lost licence.
  expect(await plugin.getLicenseInfo('1')).toEqual({ status: '', expirationDate: -1 })
})

test('the end of a licence counts even if the module reports it after the keys', async () => {
  const native = useModule({
    generateRequest: async () => {
      const message = new MediaKeyMessageEvent('message', {
        messageType: 'license-request',
        message: new ArrayBuffer(0),
      })
      // Sent from a later task, so that `generateRequest` has already resolved when the message
      // arrives.
      setTimeout(() => native.dispatchEvent(message))
    },
    update: async () => {
      // The statuses are set before the event, because `keystatuseschange` carries none itself and
      // a listener reads them from the session.
      Object.assign(native, { keyStatuses: new Map([['key', 'usable']]) })
      native.dispatchEvent(new Event('keystatuseschange'))
      // Between the event and the end lies one task. A plug-in that took `expiration` at the event
      // would find `NaN` and report a licence without an end.
      await new Promise((resolve) => setTimeout(resolve))
      Object.assign(native, { expiration: inAWeek })
    },
  })
  // The answers are empty, so the end can come only from `update`.
  vi.spyOn(window, 'fetch').mockImplementation(async () => new Response())
  expect(await obtain({})).toEqual({ sessionId: '1', expirationDate: inAWeek })
})

test('without a decryption module every operation says so', async () => {
  const none = vi.spyOn(plugin, 'requestKeySystemAccess')
  // `toThrow` looks in the message, and this exception's message lacks its name. The plug-in
  // therefore has to put the name into the error it passes on. Here even the removal rejects.
  none.mockRejectedValue(new DOMException('Unsupported keySystem', 'NotSupportedError'))
  await expect(obtain({ type: 'usable', until: null })).rejects.toThrow('NotSupportedError')
  await expect(plugin.getLicenseInfo('1')).rejects.toThrow('NotSupportedError')
  await expect(plugin.removePersistentSession({ sessionId: '1', expirationDate: 0 })).rejects.toThrow(
    'NotSupportedError',
  )
})
