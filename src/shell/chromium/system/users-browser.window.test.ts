/*
 * Runs the application as on macOS with a script for its browser, opens a link there from outside,
 * and checks where the link ends up. The script becomes the real browser when it gets a profile
 * folder, and otherwise writes its arguments to a file beside itself. A local server counts the
 * requests, so a page that loaded before it was closed would show.
 */
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import type { ChromiumShell } from '../ChromiumShell'
import { startTestApplication } from '../testing'
import { standIn, test } from '../testing/programs'

/** The machine's browser, which only notes its arguments when it is started without the application's profile. */
function notingBrowser(folder: string): string {
  // `exec` replaces the shell, so the script's last line is reached only without the profile
  // argument.
  const start = `exec "${process.env['CIRAVEL_BROWSER']}" "$@"`
  return standIn(folder, 'browser', `case "$*" in *--user-data-dir=*) ${start}; esac\necho "$*" > "$0.txt"`)
}

test('on macOS the user’s own browser alone loads a link from another program', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'links-'))
  const browser = notingBrowser(folder)
  const requests: (string | undefined)[] = []
  const server = createServer(({ url }, answer) => answer.end(String(requests.push(url)))).listen(
    0,
    '127.0.0.1',
  )
  await once(server, 'listening')
  const application = await startTestApplication(
    {},
    { system: 'darwin', environment: { CIRAVEL_BROWSER: browser } },
  )
  onTestFinished(async () => {
    await application.end()
    server.close()
    rmSync(folder, { recursive: true })
  })

  const link = `http://127.0.0.1:${(server.address() as AddressInfo).port}/only-once`
  const { connection } = await (application.shell as ChromiumShell).browser()
  await connection.send('Target.createTarget', { url: link })
  const told = () => existsSync(`${browser}.txt`) && readFileSync(`${browser}.txt`, 'utf8')
  await expect.poll(told).toBe(`${link}\n`)
  const pages = async () => (await connection.send('Target.getTargets', {})).targetInfos
  // The test has created no window, so the link's own target was the only one to go.
  await expect.poll(pages).toEqual([])
  expect(requests).toEqual([])
})
