/** This machine's certificate: made on first use, then kept until it nears its end. */
import { createHash, createPrivateKey, randomUUID, X509Certificate } from 'node:crypto'
import { link, mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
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
  let pem = await readFile(path, 'utf8').catch(() => '')
  if (!isSound(pem)) {
    if (pem) await rm(path, { force: true })
    pem = await create(path)
  }
  const publicKey = new X509Certificate(pem).publicKey.export({ type: 'spki', format: 'der' })
  return { pem, path, spki: createHash('sha256').update(publicKey).digest('base64') }
}

/** Neither damaged nor nearly over. */
function isSound(pem: string): boolean {
  try {
    const certificate = new X509Certificate(pem)
    return (
      certificate.checkPrivateKey(createPrivateKey(pem)) &&
      Date.parse(certificate.validTo) > Date.now() + month
    )
  } catch {
    return false
  }
}

/** Of several programs that start together, the first one's certificate counts for all. */
async function create(path: string): Promise<string> {
  const { cert, key } = makeCertificate()
  const draft = `${path}.${randomUUID()}`
  await mkdir(dirname(path), { recursive: true })
  await writeFile(draft, cert + key, { mode: 0o600 })
  try {
    await link(draft, path).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'EEXIST') throw error
    })
    return await readFile(path, 'utf8')
  } finally {
    await rm(draft, { force: true })
  }
}
