/*
 * Builds the two pages with Vue from src/renderer into build/app, and leaves there what the folder
 * already holds. Paths start from this config's own folder, not from the working directory.
 */
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The pages of the application: the main window's and the splash window's. */
export default defineConfig({
  root: at('src/renderer'),
  base: '/',
  publicDir: at('src/renderer/public'),
  resolve: { alias: { '@': at('src') } },
  plugins: [vue()],
  build: {
    outDir: at('build/app'),
    emptyOutDir: false,
    target: 'chrome120',
    chunkSizeWarningLimit: 4000,
    rollupOptions: { input: [at('src/renderer/index.html'), at('src/renderer/splash.html')] },
  },
})
