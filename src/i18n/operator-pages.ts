/**
 * The operator's own web pages, which the texts lead to. Like the shipped configuration they stand on this machine;
 * `I18n.useOperator` moves them to where another configuration has the operator.
 */
export const operator = 'https://localhost:8443'

export const VOD_PORTAL = `${operator}/portal/` as const
export const VOD_PORTAL_NAME = 'vod.talvek.example'
export const PERSONAL_DATA = `${operator}/portal/donnees-personnelles` as const
export const FORGOTTEN_PASSWORD = `${operator}/portal/mot-de-passe-oublie` as const

export const ASSISTANCE = `${operator}/assistance/` as const
export const ASSISTANCE_NAME = 'assistance.talvek.example'
export const ASSISTANCE_DIGITAL_COPY = `${operator}/assistance/copie-numerique` as const
export const ASSISTANCE_FORMER_PLAYER = `${operator}/assistance/ancien-lecteur` as const
