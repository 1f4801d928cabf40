/** Covers and banners are stored with their title, as data URLs, so that they can be shown without a network. */
import type { Images } from '@/renderer/model/contents/Content'
import { http } from '../http/HttpClient'
import type { RecordStore } from './RecordStore'

interface Pictured {
  coverUrl?: string
  bannerUrl?: string
}

/** The image as a data URL; an empty text without an address. */
async function getBase64(url: string | undefined): Promise<string> {
  if (!url) return ''
  const { headers, data } = await http.send({ url, responseType: 'bytes' })
  const type = headers['content-type']
  if (!type || /^text\//i.test(type)) throw new Error(`${url} does not say what kind of image it is`)
  return readAsDataUrl(new Blob([data as Uint8Array<ArrayBuffer>], { type }))
}

/**
 * Stores the record at once, and its images when they are loaded. If the record is changed or removed meanwhile, that
 * holds. An image that can't be loaded leaves the stored one. Returns the record with the loaded images.
 */
export async function storeWithImages<Stored extends Pictured>(
  records: RecordStore<Stored>,
  key: string,
  record: Stored,
  hasBanner = true,
): Promise<Stored & Images> {
  await records.set(key, record)
  const images = await loadImages(hasBanner ? record : { coverUrl: record.coverUrl })
  await records.change(key, (current) => current, images)
  return { ...record, ...images }
}

/** When the cover can't be loaded, the banner is not tried. */
async function loadImages({ coverUrl, bannerUrl }: Pictured): Promise<Images> {
  const images: Images = {}
  try {
    images.coverData = await getBase64(coverUrl)
    if (bannerUrl) images.bannerData = await getBase64(bannerUrl)
  } catch (error) {
    console.error('An image could not be stored: ', error)
  }
  return images
}

function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}
