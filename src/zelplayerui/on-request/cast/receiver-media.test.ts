/*
 * Checks how a receiver's media info becomes the player's content and channel data, with plain
 * objects and without the cast framework.
 */
import { expect, test } from 'vitest'
import { type ReceiverMedia, toChannel, toContent } from './receiver-media'

/**
 * Fills in the two fields that the expectations rely on. A test adds only what it is about.
 */
const media = (fields: Partial<ReceiverMedia>) =>
  ({ contentId: 'id', duration: 60, ...fields }) as ReceiverMedia
const channel = { id: 'alba', name: 'Alba Un', zappingNumber: 4, logo: 'logo.png' }

test('a receiver tells of episodes, of channels and of recordings that are still being made', () => {
  expect(toContent(media({}))).toBeNull()
  expect(
    toContent(media({ metadata: { title: 'Le silo', season: 2, episode: 4, seriesTitle: 'Rives' } })),
  ).toMatchObject({
    id: 'id',
    title: 'Le silo',
    duration: 60,
    season: { number: 2, serieTitle: 'Rives' },
    episodeNumber: 4,
  })
  expect(toContent(media({ metadata: { channel } }))?.covers).toEqual([{ format: 'COVER', url: 'logo.png' }])
  // The recording's own duration of 8 must win over the 60 of the media.
  const customData = { service: 'NPVR', status: 'IN_RECORDING', startTime: 1, endTime: 9, duration: 8 }
  expect(toContent(media({ metadata: {}, customData }))).toMatchObject({
    type: 'RECORD',
    recordStatus: 'IN_RECORDING',
    recordStartTime: 1,
    recordEndTime: 9,
    duration: 8,
  })
  // The channel in `customData` comes before the one in the metadata.
  expect(toChannel(media({ metadata: { channel: { id: 'other' } }, customData: { channel } }))).toEqual({
    id: 'alba',
    name: 'Alba Un',
    zappingNumber: 4,
    logos: { default: 'logo.png', square: 'logo.png' },
  })
})
