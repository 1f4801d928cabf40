/*
 * Maps the library's video, with its season and series if given, to the plain object that
 * `FilmSession` hands to the player. It changes nothing in its input and keeps no state.
 */
import { CsaLevel } from '@/constants'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { CsaLevel as PlayerCsaLevel, VideoType, type ContentData, type Cover } from '@/zelplayerui'

/**
 * The `Record` type demands an entry for each `CsaLevel`, so a new level does not compile until it
 * is mapped.
 */
const ratings: Record<CsaLevel, PlayerCsaLevel> = {
  [CsaLevel.All]: PlayerCsaLevel.ALL,
  [CsaLevel.Csa10]: PlayerCsaLevel.CSA10,
  [CsaLevel.Csa12]: PlayerCsaLevel.CSA12,
  [CsaLevel.Csa16]: PlayerCsaLevel.CSA16,
  [CsaLevel.Csa18]: PlayerCsaLevel.CSA18,
}

/** Converts a video to the description that the player shows. */
export const VideoToContent = {
  convert(video: Video, season?: Season, serie?: Serie): ContentData {
    // A `duration` of 90 becomes 5400. An episode without a `season` keeps its number but gets no
    // season block.
    return {
      type: video.isEpisode ? VideoType.EPISODE : VideoType.MOVIE,
      duration: video.duration * 60,
      csa: this.toCsa(video.csa),
      title: video.title,
      summary: video.summary,
      genre: video.genres,
      shortSummary: video.synopsis,
      productionDate: String(video.productionDate),
      productionCountries: video.productionCountries,
      covers: this.toCover(video.bannerData || video.coverData),
      contributors: { actors: video.actors, directors: video.directors },
      ...(video.isEpisode && { episodeNumber: video.episodeNumber }),
      ...(video.isEpisode &&
        season && {
          season: {
            episodesCount: season.videoCount,
            number: season.seasonNumber,
            serieTitle: serie?.title ?? season.title,
          },
        }),
    }
  },

  // A video without a level is shown as `ALL`.
  toCsa(level: CsaLevel | undefined): PlayerCsaLevel {
    return ratings[level ?? CsaLevel.All]
  },

  // Gives one entry even without data; its `url` is then undefined.
  toCover(data: string | undefined): Cover[] {
    return [{ format: 'COVER', url: data }]
  },
}
