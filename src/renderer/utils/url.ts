/** `new URL` is slow for thousands of images: paths are recognised without it, and each host is parsed once. */
const scheme = /^\s*[a-z][a-z\d+.-]*:/i
const plain = /^(https?:\/\/[^\s/\\?#]+)(\/[\w./-]*)$/
const hosts = new Map<string, string | undefined>()

export function isAbsoluteUrl(text: string): boolean {
  return normalised(text) !== undefined
}

/** The normalised address; a relative one is completed with the base, or is nothing when that does not help. */
export function addBaseUrl(address: string, base?: string): string | undefined {
  return normalised(address) ?? (base ? normalised(`${trim(base)}/${trim(address)}`) : undefined)
}

function normalised(text: string): string | undefined {
  const [, host, path = ''] = plain.exec(text) ?? []
  if (host === undefined || path.includes('/.')) return scheme.test(text) ? read(text) : undefined
  if (!hosts.has(host)) hosts.set(host, read(host)?.slice(0, -1))
  const normalHost = hosts.get(host)
  return normalHost && normalHost + path
}

function read(address: string): string | undefined {
  try {
    return new URL(address).href
  } catch {
    return undefined
  }
}

function trim(part: string): string {
  return part.replace(/^[./]+/, '').replace(/\/+$/, '')
}
