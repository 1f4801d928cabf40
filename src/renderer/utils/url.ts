export function isAbsoluteUrl(text: string): boolean {
  return URL.canParse(text)
}

/** The normalised address; a relative one is completed with the base, or is nothing when that does not help. */
export function addBaseUrl(address: string, base?: string): string | undefined {
  if (isAbsoluteUrl(address)) return new URL(address).href
  if (!base) return undefined
  const joined = `${trim(base)}/${trim(address)}`
  return isAbsoluteUrl(joined) ? new URL(joined).href : undefined
}

function trim(part: string): string {
  return part.replace(/^[./]+/, '').replace(/\/+$/, '')
}
