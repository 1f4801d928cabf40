/*
 * Runs nginx as a local host for downloads, with its files and configuration in a temporary folder
 * of its own. The caller gets the origin once nginx answers, and must call `stop` to end it and
 * remove the folder.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/** Starts nginx, which gives the same `bytes` bytes at every address, but `soundBytes` below a folder "sound". */
export async function startHost(bytes, soundBytes = bytes) {
  const folder = mkdtempSync(join(tmpdir(), 'ciravel-host-'))
  // nginx may run its workers as another user.
  chmodSync(folder, 0o755)
  writeFileSync(join(folder, 'fragment'), Buffer.alloc(bytes, 'fragment '))
  writeFileSync(join(folder, 'sound'), Buffer.alloc(soundBytes, 'sound '))
  const port = await freePort()
  const temporary = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi']
  writeFileSync(
    join(folder, 'nginx.conf'),
    `daemon off; worker_processes 3; pid pid; error_log stderr;
    events { worker_connections 1024; }
    http {
      access_log off; sendfile on; open_file_cache max=10; keepalive_requests 100000;
      ${temporary.map((kind) => `${kind}_temp_path temporary;`).join(' ')}
      server {
        listen 127.0.0.1:${port}; root ${folder};
        location / { rewrite ^ /fragment break; }
        location ~ /sound/ { rewrite ^ /sound break; }
      }
    }`,
  )
  const host = spawn('nginx', ['-p', folder, '-c', 'nginx.conf', '-e', 'stderr'], { stdio: 'inherit' })
  // Listens from the start, so that `stop` does not miss an exit that came before it was called.
  const ended = once(host, 'exit')
  const origin = `http://127.0.0.1:${port}`
  // Until nginx listens, `fetch` rejects and counts as no answer. An nginx that has ended breaks
  // the loop with an error instead of being asked for ever.
  while (!(await fetch(origin).catch(() => undefined))?.ok) {
    if (host.exitCode !== null) throw new Error(`nginx ended with ${host.exitCode}`)
    await wait(20)
  }
  return {
    origin,
    async stop() {
      host.kill()
      // The folder may go only when nginx has ended, as it still uses the files in it.
      await ended
      rmSync(folder, { recursive: true })
    },
  }
}

/**
 * Port 0 lets the system choose a free port. The probe must be fully closed before nginx can
 * listen there.
 */
async function freePort() {
  const probe = createServer().listen(0, '127.0.0.1')
  await once(probe, 'listening')
  const { port } = probe.address()
  probe.close()
  await once(probe, 'close')
  return port
}
