/**
 * Builds the application into `build/`. Without arguments everything that changed since the last build;
 * with names ("window", "shell", "main", "operator") just those parts, changed or not.
 */
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root, writing } from './checkout.mjs'

const at = (...path) => join(root, ...path)
const alias = { '@': at('src') }

/** On a slow machine Vite would warn of the time that each plugin took, which looks like a fault. */
const quietly = { logLevel: 'warn', build: { rollupOptions: { checks: { bundlerTimings: false } } } }

/** Loads Vite only when there is something to build: that takes longer than a start without a build. */
async function build(config) {
  const vite = await import('vite')
  await vite.build(vite.mergeConfig(config, quietly))
}
const iconFont = () => import('./icon-font.mjs')
/** Each build gives its chunks new names, so those of the former build would stay beside them. */
const empty = (folder) => rm(folder, { recursive: true, force: true })

/** Scripts that Node.js runs. Packages stay outside and are found in `node_modules`. */
async function nodeBuild(outDir, input) {
  await empty(join(outDir, 'chunks'))
  await build({
    configFile: false,
    root,
    resolve: { alias },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: false,
      target: 'node20',
      sourcemap: true,
      rollupOptions: {
        input,
        output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name].js' },
      },
    },
  })
}

/** `result` is one of the files that a part makes: without it the part is built, whatever the stamps say. */
const parts = {
  icons: {
    sources: ['src/renderer/icons', 'scripts/icon-font.mjs'],
    result: 'src/renderer/styles/icon-classes.css',
    build: async () => (await iconFont()).buildIconFont(),
  },
  window: {
    sources: ['src', 'vite.config.ts'],
    result: 'build/app/index.html',
    build: async () => {
      await (await iconFont()).checkIconClasses()
      await empty(at('build/app/assets'))
      await build({ configFile: at('vite.config.ts') })
    },
  },
  /** The script that the desktop shell puts into the pages. */
  shell: {
    sources: ['src/shell'],
    result: 'build/app/shell-page.js',
    build: () =>
      build({
        configFile: false,
        root,
        resolve: { alias },
        build: {
          outDir: at('build/app'),
          emptyOutDir: false,
          target: 'chrome120',
          copyPublicDir: false,
          lib: {
            entry: at('src/shell/chromium/page/index.ts'),
            formats: ['iife'],
            name: 'shellPage',
            fileName: () => 'shell-page.js',
          },
        },
      }),
  },
  main: {
    sources: ['src', 'config', 'package.json'],
    result: 'build/app/main.js',
    build: async () => {
      await nodeBuild(at('build/app'), {
        main: at('src/main/index.ts'),
        startServer: at('src/harbex/server/startServer.ts'),
        startReader: at('src/harbex/reader/startReader.ts'),
        startWriter: at('src/harbex/transfer/startWriter.ts'),
      })
      await cp(at('config/config.json'), at('build/app/config.json'))
      await cp(at('package.json'), at('build/app/package.json'))
    },
  },
  operator: {
    sources: ['operator', 'package.json'],
    result: 'build/operator/operator.js',
    build: () => nodeBuild(at('build/operator'), { operator: at('operator/index.ts') }),
  },
}

/** Changes with every file that goes into a part. */
async function fingerprint(sources) {
  const hash = createHash('sha256')
  async function add(path) {
    const info = await stat(path)
    if (!info.isDirectory()) return void hash.update(`${path} ${info.size} ${info.mtimeMs}\n`)
    for (const name of (await readdir(path)).sort()) if (!name.includes('.test.')) await add(join(path, name))
  }
  for (const source of [...sources, 'scripts/build.mjs', 'package-lock.json']) await add(at(source))
  return hash.digest('hex')
}

/** Builds the named parts, or all that are out of date. */
export async function buildApplication(names) {
  await mkdir(at('build'), { recursive: true })
  const stampPath = at('build/stamps.json')
  // Without stamps, or with a file that a kill has cut short, everything is built.
  const stamps = await readFile(stampPath, 'utf8')
    .then(JSON.parse)
    .catch(() => ({}))
  let isAnnounced = false
  for (const [name, part] of Object.entries(parts)) {
    if (names?.length && !names.includes(name)) continue
    const print = await fingerprint(part.sources)
    if (!names?.length && stamps[name] === print && existsSync(at(part.result))) continue
    if (!isAnnounced) console.log('Building what has changed…')
    isAnnounced = true
    await part.build()
    stamps[name] = print
    await writeFile(stampPath, JSON.stringify(stamps))
  }
}

if (import.meta.url === pathToFileURL(process.argv[1]).href)
  await writing(() => buildApplication(process.argv.slice(2)))
