/** Answers the requests for the application's own pages from the folder of the built application. */
import { readFile } from 'node:fs/promises'
import { extname, join, sep } from 'node:path'

export interface SiteAnswer {
  status: number
  headers: { name: string; value: string }[]
  body: Buffer
}

const contentTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.md': 'text/markdown; charset=utf-8',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
}

/** The fragment server takes any port of its range, and a policy can't name a range. */
const fragmentServer = 'http://127.0.0.1:*'

const policy = [
  `default-src 'self'`,
  `script-src 'self'`,
  // Frameworks set sizes and places as inline styles.
  `style-src 'self' 'unsafe-inline'`,
  `img-src 'self' https: data: blob: ${fragmentServer}`,
  `media-src 'self' https: data: blob: ${fragmentServer}`,
  `connect-src 'self' https: data: blob: ${fragmentServer}`,
  `font-src 'self' data:`,
  `worker-src 'self' blob:`,
  `object-src 'none'`,
  `base-uri 'none'`,
  `form-action 'none'`,
  `frame-ancestors 'none'`,
  // Without "allow-popups" and "allow-downloads" the pages open no windows and save no files.
  'sandbox allow-same-origin allow-scripts allow-forms allow-modals allow-pointer-lock',
].join('; ')

/** The application's picture, which lies among its pages. */
export const ICON = 'icon.svg'

/** A page with nothing in it, for what the shell draws itself. */
export const EMPTY_PAGE = '/.shell/empty'

export async function answerFromFolder(folder: string, address: string): Promise<SiteAnswer> {
  if (new URL(address).pathname === EMPTY_PAGE) {
    return {
      status: 200,
      headers: headersFor('.html'),
      body: Buffer.from(`<!doctype html><html style="background:#151211"><link rel="icon" href="/${ICON}">`),
    }
  }
  const path = pathIn(folder, address)
  const body = path && (await readFile(path).catch(() => undefined))
  if (!path || !body) return { status: 404, headers: headersFor('.txt'), body: Buffer.from('Not found') }
  return { status: 200, headers: headersFor(extname(path).toLowerCase()), body }
}

const headersFor = (extension: string) => [
  { name: 'content-type', value: contentTypes[extension] ?? 'application/octet-stream' },
  { name: 'content-security-policy', value: policy },
  { name: 'x-content-type-options', value: 'nosniff' },
  // The files change with an update.
  { name: 'cache-control', value: 'no-cache' },
]

function pathIn(folder: string, address: string): string | undefined {
  try {
    const path = join(folder, decodeURIComponent(new URL(address).pathname))
    return path.startsWith(folder + sep) && !path.includes('\0') ? path : undefined
  } catch {
    return undefined
  }
}
