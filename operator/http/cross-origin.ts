/** The application's page, whatever `Origin` its shell put on the request. */
const pageOrigin = 'https://app.ciravel.localhost'

/** Lets the application's page read every answer, with its cookies. */
export const sharingHeaders = {
  'Access-Control-Allow-Origin': pageOrigin,
  'Access-Control-Allow-Credentials': 'true',
  'Access-Control-Expose-Headers': 'X_VOD_MAINTENANCE_CODE',
}

export const preflightHeaders = {
  ...sharingHeaders,
  'Access-Control-Allow-Methods': 'GET, POST, DELETE',
  'Access-Control-Allow-Headers': 'tv_token, content-type, cache-control',
  'Access-Control-Max-Age': '600',
}
