/** This machine's certificate: made on first use, then kept until it nears its end. */
import { createHash, createPrivateKey, randomUUID, X509Certificate } from 'node:crypto'
import { link, mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { makeCertificate } from './self-signed'

export interface MachineCertificate {
  /** Certificate and private key as PEM texts. */
  pem: string
  /** File that holds `pem`, fit for `NODE_EXTRA_CA_CERTS`. Only its owner can read it. */
  path: string
  /** SHA-256 of the public key in Base64, for the browser's `--ignore-certificate-errors-spki-list`. */
  spki: string
}

const month = 30 * 86_400_000

export async function machineCertificate(folder: string): Promise<MachineCertificate> {
  const path = join(folder, 'certificate.pem')
  const pem = (await readSound(path)) ?? (await replace(path))
  const publicKey = new X509Certificate(pem).publicKey.export({ type: 'spki', format: 'der' })
  return { pem, path, spki: createHash('sha256').update(publicKey).digest('base64') }
}

/** The stored text, unless it is missing, damaged or nearly over. */
async function readSound(path: string): Promise<string | null> {
  try {
    const pem = await readFile(path, 'utf8')
    const certificate = new X509Certificate(pem)
    const sound = certificate.checkPrivateKey(createPrivateKey(pem))
    return sound && Date.parse(certificate.validTo) > Date.now() + month ? pem : null
  } catch {
    return null
  }
}

/** Of several programs that start together, the first one's certificate counts for all. */
async function replace(path: string): Promise<string> {
  const { cert, key } = makeCertificate()
  const draft = `${path}.${randomUUID()}`
  await mkdir(join(path, '..'), { recursive: true })
  await writeFile(draft, cert + key, { mode: 0o600 })
  try {
    if (!(await readSound(path))) await rm(path, { force: true })
    await link(draft, path).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'EEXIST') throw error
    })
    return await readFile(path, 'utf8')
  } finally {
    await rm(draft, { force: true })
  }
}
