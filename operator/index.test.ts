/*
 * Builds the program once and runs it as a child process, judging it only from outside: its first
 * output line, its exit code, its error text and whether its port answers. The tests share one
 * folder and so one machine certificate, by which a starting program tells an operator on its port
 * from a stranger. Closing a program's standard input is the usual way to end it here.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { connect, createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { createServer as createTlsServer } from 'node:tls'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { machineCertificate } from './certificate/machine-certificate'
import { makeCertificate } from './certificate/self-signed'

// Built inside the project, where the program finds its packages.
const outDir = join(import.meta.dirname, '../build/operator-test')
let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'operator-'))
  const { build } = await import('vite')
  await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      ssr: join(import.meta.dirname, 'index.ts'),
      outDir,
      rollupOptions: { output: { format: 'es' } },
    },
  })
}, 60_000)
afterAll(async () => {
  await rm(outDir, { recursive: true })
  await rm(folder, { recursive: true })
})

/**
 * Takes a text as well, so that a value that is no number can reach the program's own check.
 */
const command = (port: number | string) => [join(outDir, 'index.js'), `--port=${port}`, `--folder=${folder}`]

/**
 * Waits for a whole line, which the program prints once it serves or has found another operator.
 * If it ends without one, this never resolves and the test runs into its time-out.
 */
async function firstLine(program: ReturnType<typeof spawn>): Promise<string> {
  const [line] = (await once(createInterface(program.stdout!), 'line')) as [string]
  return line
}

test('the program tells where it is and how to trust it, and ends when the one that started it is killed', async () => {
  // A shell in between, killed without a chance to clean up.
  const starter = spawn(process.execPath, [
    '-e',
    `require('node:child_process').spawn(process.execPath, ${JSON.stringify(command(0))}, {
       stdio: ['pipe', 'inherit', 'ignore'] }); setInterval(() => {}, 1000)`,
  ])
  const { address, certificate } = JSON.parse(await firstLine(starter)) as Record<string, string>
  // Each question needs a new process, because Node reads `NODE_EXTRA_CA_CERTS` only at its start.
  // A failed handshake or connection rejects the `fetch`, and the unhandled rejection gives an
  // exit code other than 0.
  const ask = (trusted: string | undefined) =>
    spawn(
      process.execPath,
      ['-e', `fetch('${address}/cadmo/v12/about').then((a) => process.exit(a.ok ? 0 : 1))`],
      {
        env: { ...process.env, NODE_EXTRA_CA_CERTS: trusted },
      },
    )
  expect((await once(ask(certificate), 'exit'))[0]).toBe(0)
  expect((await once(ask(undefined), 'exit'))[0]).not.toBe(0)

  starter.kill('SIGKILL')
  // The operator holds the other end of this pipe.
  await once(starter.stdout, 'close')
  expect((await once(ask(certificate), 'exit'))[0]).not.toBe(0)
})

test('beside another operator the program waits, and goes on in its place', async () => {
  const first = spawn(process.execPath, command(0))
  const { address } = JSON.parse(await firstLine(first)) as { address: string }
  const next = spawn(process.execPath, command(new URL(address).port))
  expect(JSON.parse(await firstLine(next))).toMatchObject({ address })
  first.stdin.end()
  await once(first, 'exit')

  const port = Number(new URL(address).port)
  const answers = () =>
    new Promise((resolve) => {
      const socket = connect(port, '127.0.0.1', () => resolve(socket.destroy() && true))
      socket.once('error', () => resolve(false))
    })
  // Polled because `takeOver` sleeps 300 ms between its looks at the port. `first` has already
  // exited, so a connection can only reach `next`.
  await expect.poll(answers).toBe(true)
  next.stdin.end()
  await once(next, 'exit')
})

test('the waiting program asks only now and then while a stranger has the port', async () => {
  const { pem } = await machineCertificate(folder)
  // Shows the machine's certificate, so the program takes this server for an operator and waits.
  const holder = createTlsServer({ key: pem, cert: pem }).listen(0, '127.0.0.1')
  await once(holder, 'listening')
  const waiting = spawn(process.execPath, command((holder.address() as AddressInfo).port))
  await firstLine(waiting)

  // From here on new handshakes show a foreign certificate: each round tries to start, finds the
  // port taken and sleeps again. With 300 ms a round, one second holds about three connections.
  holder.setSecureContext(makeCertificate())
  let connections = 0
  holder.on('connection', () => connections++)
  await sleep(1000)
  expect(connections).toBeLessThan(10)
  waiting.stdin.end()
  await once(waiting, 'exit')
  holder.close()
})

test('a port that is taken by a stranger, or is none, ends the program with a reason', async () => {
  const stranger = createServer((socket) => socket.destroy()).listen(0, '127.0.0.1')
  await once(stranger, 'listening')
  const { port: taken } = stranger.address() as AddressInfo
  for (const [port, reason] of [
    [taken, 'is taken'],
    ['eighty', 'is not a port'],
  ] as const) {
    const program = spawn(process.execPath, command(port))
    let said = ''
    program.stderr.on('data', (part: Buffer) => (said += part.toString()))
    // `close` comes after the output streams have ended, unlike `exit`, so `said` is complete.
    const [code] = (await once(program, 'close')) as [number]
    expect([code, said]).toEqual([1, expect.stringContaining(reason)])
  }
  stranger.close()
})
