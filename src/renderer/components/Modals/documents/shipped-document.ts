import { ref } from 'vue'
import { localText } from '@/renderer/business/remote/local-text'
import { log } from '@/renderer/utils/log'

/** The text of a document that is shipped with the application; empty until it has been read, or when it can't be. */
export function useShippedDocument(url: string | undefined) {
  const text = ref('')
  if (url) {
    localText(url).then(
      (read) => (text.value = read),
      (error: unknown) => log.error('A document of the application could not be read: ', error),
    )
  }
  return text
}
