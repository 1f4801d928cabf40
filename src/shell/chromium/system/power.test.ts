/*
 * Starts and stops a blocker on each system's branch, with a shell script in the place of the
 * helper. The script keeps a file with the ending `.awake` for as long as it would hold the
 * machine awake, and the test watches that file.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, vi } from 'vitest'
import { standIn, test } from '../testing/programs'
import { PowerBlockers } from './power'

/** Like the system's own: awake is kept while the command at the end of the arguments runs. */
const untilCommandEnds = `for command; do :; done
touch "$0.awake"
"$command"
rm "$0.awake"
`
/**
 * The Windows helper has no input to close and is ended by a signal. The shell runs the trap only
 * between commands, hence the short sleeps.
 */
const untilKilled = `trap 'rm "$0.awake"; exit' TERM
touch "$0.awake"
while :; do sleep 0.1; done
`

test.each([
  ['linux', 'systemd-inhibit', untilCommandEnds],
  ['darwin', 'caffeinate', untilCommandEnds],
  ['win32', 'powershell', untilKilled],
] as const)(
  'on %s the machine is kept awake until the blocker is stopped',
  async (system, program, helper) => {
    const folder = mkdtempSync(join(tmpdir(), 'power-'))
    const path = standIn(folder, program, helper)
    vi.stubEnv('PATH', folder + delimiter + process.env['PATH'])
    const blockers = new PowerBlockers(system, 'Fixture', (error) => expect.fail(String(error)))
    const isAwake = () => existsSync(`${path}.awake`)
    try {
      const id = blockers.start('prevent-display-sleep')
      await expect.poll(isAwake).toBe(true)
      // A helper that ended at once would have removed its file by now.
      await new Promise((done) => setTimeout(done, 100))
      expect(isAwake()).toBe(true)
      blockers.stop(id)
      await expect.poll(isAwake).toBe(false)
    } finally {
      // After a failed expectation the helper still runs, and must end before its folder goes.
      blockers.stopAll()
      vi.unstubAllEnvs()
      rmSync(folder, { recursive: true })
    }
  },
)
