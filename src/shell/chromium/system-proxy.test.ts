/*
 * Puts fake `scutil` and `powershell` programs into a temporary folder that becomes the whole
 * PATH, so `systemProxy` meets fixed settings instead of the machine's own. A row's settings are
 * either an object, merged into the environment, or a string, which both programs print.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { SystemKind } from '../types'
import { systemProxy } from './system-proxy'

/**
 * With HTTPEnable and SOCKSEnable at 0, an http address finds nothing and goes DIRECT, while https
 * gives proxy.test:3128. The numbered lines are the exceptions.
 */
const onMac = `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : exempt.test
  }
  HTTPEnable : 0
  HTTPSEnable : 1
  HTTPSPort : 3128
  HTTPSProxy : proxy.test
  SOCKSEnable : 0
}`
const inEnvironment = { https_proxy: 'proxy.test:3128', no_proxy: '.local, exempt.test' }

/** What the program of each system prints, in place of its proxy settings. */
test.each<[SystemKind, address: string, proxy: string, settings: string | NodeJS.ProcessEnv]>([
  ['linux', 'https://vod.test/', 'PROXY proxy.test:3128', inEnvironment],
  ['linux', 'http://vod.test/', 'DIRECT', inEnvironment],
  ['linux', 'https://nas.local/', 'DIRECT', inEnvironment],
  ['linux', 'https://vod.test/', 'SOCKS5 proxy.test:1080', { ALL_PROXY: 'socks5://proxy.test' }],
  ['darwin', 'https://vod.test/', 'PROXY proxy.test:3128', onMac],
  ['darwin', 'http://vod.test/', 'DIRECT', onMac],
  ['darwin', 'https://nas.local/', 'DIRECT', onMac],
  ['darwin', 'https://exempt.test/', 'DIRECT', onMac],
  ['win32', 'https://vod.test/', 'PROXY proxy.test:80', 'http://proxy.test/\r\n'],
  ['win32', 'https://vod.test/', 'DIRECT', 'https://vod.test/\r\n'],
  ['win32', 'https://127.0.0.1:3030/', 'DIRECT', 'http://proxy.test/\r\n'],
])('on %s, %s is reached by %s', async (system, address, proxy, settings) => {
  const folder = mkdtempSync(join(tmpdir(), 'proxy-'))
  const text = typeof settings === 'string' ? settings : ''
  for (const program of ['scutil', 'powershell']) {
    // The text is itself the format of `printf` within single quotes, so settings can hold neither
    // a quote nor a percent sign.
    writeFileSync(join(folder, program), `#!/bin/sh\nprintf '${text}'`)
    chmodSync(join(folder, program), 0o755)
  }
  // The scripts still run with this PATH, since /bin/sh is named in full and `printf` is built
  // into it.
  const environment = { PATH: folder, ...(typeof settings === 'object' && settings) }
  expect(await systemProxy(address, system, environment)).toBe(proxy)
  rmSync(folder, { recursive: true })
})
