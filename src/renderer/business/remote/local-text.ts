import { http } from '../http/HttpClient'

/** Reads what lies on this machine: a document of the application, or the manifest of a downloaded film. */
export async function localText(url: string): Promise<string> {
  const { data } = await http.send({ url, responseType: 'text' })
  return String(data)
}
