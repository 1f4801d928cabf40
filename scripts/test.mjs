/** `npm test`: sets up, then checks types, borders and format, then runs the tests. Arguments go to the test runner. */
import { spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { root } from './checkout.mjs'
import { setUp } from './setup.mjs'

/** Runs a script of an installed package, by no shell: each system has its own ways with slashes and blanks. */
const runTool = (script, args, options) =>
  spawn(process.execPath, [join(root, 'node_modules', script), ...args], { cwd: root, ...options })

/** Shows the output in one piece when the tool ends, so that several can run side by side. */
function check(title, script, args) {
  return new Promise((resolve) => {
    const child = runTool(script, args)
    const output = []
    child.stdout.on('data', (data) => output.push(data))
    child.stderr.on('data', (data) => output.push(data))
    child.on('close', (status) => {
      console.log(`${status === 0 ? 'ok    ' : 'FAILED'} ${title}`)
      if (status !== 0) process.stdout.write(Buffer.concat(output))
      resolve(status === 0)
    })
  })
}

await setUp()
const types = ['tsconfig.node.json', 'tsconfig.window.json', 'tsconfig.test.json']
const checks = await Promise.all([
  ...types.map((project) => check(`types ${project}`, 'vue-tsc/bin/vue-tsc.js', ['-p', project])),
  check('rules and borders', 'eslint/bin/eslint.js', ['.', '--max-warnings', '0']),
  check('format', 'prettier/bin/prettier.cjs', ['--check', '--log-level', 'warn', '.']),
])
if (!checks.every(Boolean)) process.exit(1)

/**
 * Takes all that the tests, and what they start, leave among the temporary files. The name is short, since the browser's
 * sockets lie in it: no system takes long paths for them.
 */
const scratch = await mkdtemp(join(tmpdir(), 'c-'))
const env = { ...process.env, TMPDIR: scratch, TMP: scratch, TEMP: scratch }
const tests = runTool('vitest/vitest.mjs', ['run', ...process.argv.slice(2)], { stdio: 'inherit', env })
// Ctrl+C reaches the tests, too. This script waits for their end.
process.on('SIGINT', () => undefined)
tests.on('close', async (status) => {
  await rm(scratch, { recursive: true, force: true, maxRetries: 10 }).catch((error) =>
    console.error('Temporary files of the tests stay behind:', error.message),
  )
  process.exit(status ?? 1)
})
