/*
 * Bundles the given programs for Node together with the start files of the engine's server, reader
 * and writer, each as an entry of its own.
 */
import { fileURLToPath } from 'node:url'
import { join } from 'node:path'
import { build } from 'vite'

/**
 * Two folders above this one, so the build does not depend on where it is called from.
 */
const root = fileURLToPath(new URL('../..', import.meta.url))

/** Builds programs that run the download engine by itself. Gives the folder of the results. */
export async function buildEngine(programs) {
  const outDir = join(root, '.cache/bench')
  await build({
    configFile: false,
    logLevel: 'warn',
    root,
    resolve: { alias: { '@': join(root, 'src') } },
    build: {
      ssr: true,
      outDir,
      target: 'node20',
      rollupOptions: {
        input: {
          ...programs,
          startServer: join(root, 'src/harbex/server/startServer.ts'),
          startReader: join(root, 'src/harbex/reader/startReader.ts'),
          startWriter: join(root, 'src/harbex/transfer/startWriter.ts'),
        },
      },
    },
  })
  return outDir
}
