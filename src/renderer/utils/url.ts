/** Spares reading a path as an address, which fails slowly: a large library has thousands of them. */
const scheme = /^\s*[a-z][a-z\d+.-]*:/i

export function isAbsoluteUrl(text: string): boolean {
  return normalised(text) !== undefined
}

/** The normalised address; a relative one is completed with the base, or is nothing when that does not help. */
export function addBaseUrl(address: string, base?: string): string | undefined {
  return normalised(address) ?? (base ? normalised(`${trim(base)}/${trim(address)}`) : undefined)
}

function normalised(text: string): string | undefined {
  if (!scheme.test(text)) return undefined
  try {
    return new URL(text).href
  } catch {
    return undefined
  }
}

function trim(part: string): string {
  return part.replace(/^[./]+/, '').replace(/\/+$/, '')
}
