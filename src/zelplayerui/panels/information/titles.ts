/** How the title line and the information panel call what plays. */
import type { ChannelData, ContentData } from '../../types'

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "Marée haute - S02". */
export const formatSeasonTitle = ({ serieTitle, number }: { serieTitle: string; number: number }) =>
  `${serieTitle} - S${twoDigits(number)}`

/** "03. Le retour"; many titles have their number already. */
export function formatEpisodeTitle(episodeNumber: number | undefined, title = ''): string {
  if (!episodeNumber) return title
  const number = `${twoDigits(episodeNumber)}.`
  return title.startsWith(number) ? title : `${number} ${title}`
}

export function titleOf(content: ContentData | null): string {
  return content?.season ? formatSeasonTitle(content.season) : (content?.title ?? '')
}

/** The episode; nothing for a film. */
export function episodeOf(content: ContentData | null): string {
  return content?.season ? formatEpisodeTitle(content.episodeNumber, content.title) : ''
}

/** "5. Alpha - Journal": the channel and its programme, as far as they are known. */
export function liveTitleOf(channel: ChannelData | null, content: ContentData | null): string {
  const title = titleOf(content)
  const { zappingNumber, name } = channel ?? {}
  if (name) return [zappingNumber ? `${zappingNumber}. ${name}` : name, title].filter(Boolean).join(' - ')
  return [zappingNumber, title].filter(Boolean).join('. ')
}
