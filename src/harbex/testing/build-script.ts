import { createHash } from 'node:crypto'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { build, type Rolldown } from 'vite'

/** Builds a module of this folder's parent into a script that Node.js runs by itself, and gives its path. */
export async function buildScript(module: string): Promise<string> {
  const outDir = path.resolve('.cache/test-scripts')
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: { '@': path.resolve('src') } },
    build: {
      ssr: true,
      write: false,
      target: 'node20',
      rollupOptions: { input: path.resolve('src/harbex', module), output: { codeSplitting: false } },
    },
  })) as Rolldown.RolldownOutput
  const { code } = output[0]
  // Named by its content: tests that run side by side may build the same one.
  const script = path.join(outDir, `${createHash('sha1').update(code).digest('hex')}.mjs`)
  await mkdir(outDir, { recursive: true })
  await writeFile(`${script}.${process.pid}`, code)
  await rename(`${script}.${process.pid}`, script)
  return script
}
