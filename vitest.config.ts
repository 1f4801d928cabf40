import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import type { UserConsoleLog } from 'vitest'
import { defineConfig } from 'vitest/config'
import { DefaultReporter } from 'vitest/node'
import { findBrowser } from './scripts/find-browser.mjs'

const executablePath = findBrowser()
process.env['CIRAVEL_BROWSER'] ??= executablePath
// Tests read what the processes print that they start.
delete process.env['FORCE_COLOR']

const resolve = { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } }

/** Tests build scripts, start processes and play films: on a busy machine that takes many times as long. */
const patience = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 180_000 } } }

/**
 * Shows warnings and errors at once: a test catches those that it provokes (`src/testing/expected-lines.ts`). What else
 * a test says of its course is shown when it has failed.
 */
class Reporter extends DefaultReporter {
  override onUserConsoleLog(line: UserConsoleLog, testState?: string): void {
    const isWarning = line.type === 'stderr'
    if (isWarning !== (testState === 'failed')) super.onUserConsoleLog(line, 'failed')
  }
}

/**
 * `*.test.ts` runs in Node.js; `*.browser.test.ts`, for what needs a page, in the machine's own browser. Then come
 * those that open windows of their own, few at a time, since they watch the clock: `*.window.test.ts`, and in `test/`
 * what runs the built application.
 */
export default defineConfig({
  test: {
    silent: 'passed-only',
    reporters: [new Reporter()],
    // On a busy machine dash.js can give up a fragment before it has chosen a quality, or end before it has emptied its
    // buffer. It then errs without effect.
    onUnhandledError: ({ message }) =>
      /reading 'absoluteIndex'|SourceBuffer has been removed/.test(message) ? false : undefined,
    // Milliseconds. The browser's projects take it from here.
    browser: { connectTimeout: 600_000 },
    projects: [
      {
        resolve,
        plugins: [vue()],
        test: {
          name: 'node',
          include: ['src/**/*.test.ts', 'operator/**/*.test.ts', 'scripts/**/*.test.ts'],
          exclude: ['**/*.{browser,window}.test.ts'],
          ...patience,
          sequence: { groupOrder: 1 },
        },
      },
      {
        resolve,
        plugins: [vue()],
        // Prepared before the first test: a package that is only met on the way reloads the page under it.
        optimizeDeps: {
          include: [
            'vue',
            'vuex',
            'vue-router',
            '@floating-ui/vue',
            'dompurify',
            'idb-keyval',
            'dashjs',
            'embla-carousel',
            'marked',
          ],
        },
        test: {
          name: 'browser',
          include: ['src/**/*.browser.test.ts'],
          ...patience,
          globalSetup: ['test/media-host.ts'],
          sequence: { groupOrder: 2 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath, args: ['--autoplay-policy=no-user-gesture-required'] },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        resolve,
        test: {
          name: 'windows',
          include: ['test/**/*.test.ts', '{src,operator}/**/*.window.test.ts'],
          // The services are on this machine, so its own network does not count.
          env: { CIRAVEL_NETWORK: 'there' },
          // The whole application starts, in hooks as well as in tests, often several times.
          testTimeout: 180_000,
          hookTimeout: 180_000,
          expect: { poll: { timeout: 60_000 } },
          maxWorkers: 2,
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
})
