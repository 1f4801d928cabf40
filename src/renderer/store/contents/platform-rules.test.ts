/*
 * Pins two rules as tables of inputs and results: the texts and the next step that `refusalOf`
 * draws from an error, and the delivery mode that a digital copy gets from its configuration. The
 * texts are compared as one string, joined by spaces.
 */
import { expect, test } from 'vitest'
import { VodError } from '@/renderer/model/error/VodError'
import { getDeliveryModeForDigitalCopy } from './delivery-mode'
import { refusalOf } from './library-refusals'

test.each([
  [700, 'USER_NOT_IN_ALLOWED_COUNTRY', 'leaveCountry'],
  [702, 'ERROR_NOT_ELLIGIBLE DIGITAL_COPY_ONLY_MESSAGE', undefined],
  [703, 'ERROR_NOT_REGISTERED DIGITAL_COPY_ONLY_MESSAGE', 'register'],
  [701, 'ERROR_GET_ALL_VIDEO', 'goOffline'],
  ['', '', 'goOffline'],
  [undefined, 'ERROR_GET_ALL_VIDEO', 'goOffline'],
])('the refusal %s is told by "%s", then comes %s', (code, texts, next) => {
  // An undefined code stands for an error that is no VodError at all; it must give the same
  // outcome as code 701.
  const error = code === undefined ? new Error('Network Error') : new VodError({ code })
  const refusal = refusalOf(error)
  expect([refusal.texts.join(' '), refusal.next]).toEqual([texts, next])
})

test('digital copies have no end, unless the platform gives none', () => {
  const modes = [undefined, {}, { DOWNLOAD: { USE_TEMPORARY_DOWNLOAD_FOR_DIGITAL_COPY: true } }]
  expect(modes.map(getDeliveryModeForDigitalCopy)).toEqual([
    'PERMANENT_DOWNLOAD',
    'PERMANENT_DOWNLOAD',
    'DOWNLOAD',
  ])
})
