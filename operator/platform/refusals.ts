/** The platform's own error codes, with the status that each comes with. */
import { json, Refusal } from '../http/answer'

const refusals = {
  notAuthenticated: [401, undefined, 'Authentication required'],
  tokenExpired: [401, 42, 'Token expired'],
  wrongParameter: [400, 2301, 'Wrong parameter'],
  notForThisTerminal: [400, 2344, 'Article not supported by terminal'],
  invalidTicket: [400, 2355, 'Invalid ticket'],
  outsideCountry: [403, 2308, 'Service not available in this country'],
  userNotSupported: [403, 2332, 'User not supported'],
  userNotFound: [403, 2337, 'User not found'],
  noPermanentRental: [403, 2364, 'No permanent download for a rental'],
  registrationRefused: [403, 2367, 'Maximum number of terminals reached'],
  notFound: [404, 60, 'Resource not found'],
  noMediaFile: [500, 2349, 'No matching media file'],
} as const

/** A refusal as the platform sends it; the detail is also its reason in the journal. */
export function refusal(name: keyof typeof refusals, detail: string): Refusal {
  const [status, code, message] = refusals[name]
  return new Refusal(json({ code, message, description: detail }, status), `${message}: ${detail}`)
}
