/** `npm test`: sets up, then checks types, borders and format, then runs the tests. Arguments go to the test runner. */
import { spawn } from 'node:child_process'
import { root, setUp } from './setup.mjs'

const bin = (name) => `node_modules/.bin/${name}${process.platform === 'win32' ? '.cmd' : ''}`

/** Runs a command and shows its output in one piece when it ends, so that several can run side by side. */
function check(title, command, args) {
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: root, shell: process.platform === 'win32' })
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
  ...types.map((project) => check(`types ${project}`, bin('vue-tsc'), ['-p', project])),
  check('rules and borders', bin('eslint'), ['.', '--max-warnings', '0']),
  check('format', bin('prettier'), ['--check', '--log-level', 'warn', '.']),
])
if (!checks.every(Boolean)) process.exit(1)

const tests = spawn(bin('vitest'), ['run', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
  shell: process.platform === 'win32',
})
tests.on('close', (status) => process.exit(status ?? 1))
