/** Where and how a video was watched: first in the state, then in its stored record. */
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { ActionsOf, Context } from '../../tables'
import type { PlaybackActions } from '../members'

type PlaybackContext = Pick<Context<'Contents'>, 'state' | 'commit'>

export const playbackActions: ActionsOf<'Contents', keyof PlaybackActions> = {
  setPlaybackDuration: storing('setPlaybackDuration'),
  setCurrentPlaybackPosition: storing('setCurrentPlaybackPosition'),
  setHasBeenPlayed: storing('setHasBeenPlayed'),
  setNormalDisplayMode: storing('setNormalDisplayMode'),
  setSubtitlesIndex: storing('setSubtitlesIndex'),
  setSubtitlesFontColor: storing('setSubtitlesFontColor'),
  setSubtitlesFontName: storing('setSubtitlesFontName'),
  setSubtitlesFontSize: storing('setSubtitlesFontSize'),
  setSubtitlesBackgroundColor: storing('setSubtitlesBackgroundColor'),
  setAudioSettings: storing('setAudioSettings'),

  // Clears the four style values in the state and then writes the record once. Going through the
  // single actions would write it four times.
  async setSubtitlesDefaultStyle(context, { id }) {
    context.commit('setSubtitlesFontColor', { id, subtitlesCurrentFontColor: undefined })
    context.commit('setSubtitlesFontName', { id, subtitlesCurrentFontName: undefined })
    context.commit('setSubtitlesFontSize', { id, subtitlesCurrentFontSize: undefined })
    context.commit('setSubtitlesBackgroundColor', { id, subtitlesCurrentBackgroundColor: undefined })
    await storePlayback(context, id)
  },
}

/** An action that commits the mutation of the same name, and stores the result. */
function storing<Name extends Exclude<keyof PlaybackActions, 'setSubtitlesDefaultStyle'>>(mutation: Name) {
  // The commit has to come first, because `storePlayback` takes the values from the video in the
  // state and not from `change`.
  return async (context: PlaybackContext, change: Parameters<PlaybackActions[Name]>[0]): Promise<void> => {
    // The cast is needed as TypeScript can't match a generic mutation name with its payload.
    // Callers are still checked through the type of `change`.
    context.commit<Name>(mutation, ...([change] as never))
    await storePlayback(context, change.id)
  }
}

async function storePlayback(context: PlaybackContext, id: string): Promise<void> {
  const video = context.state.getVideoFromId(id)
  // The mutation has already been committed when this throws, so the caller learns only that
  // nothing was stored.
  if (!video) throw new Error('No video')
  // A video without a record keeps its values in the state alone, and the action still succeeds.
  if (video.hasRecord) await DownloadService.getInstance().updateOfflineVideoPlayParameters(video)
}
