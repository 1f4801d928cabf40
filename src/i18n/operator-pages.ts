/** The operator's own web pages, which the texts lead to. */
export const VOD_PORTAL = 'https://vod.talvek.example/'
export const VOD_PORTAL_NAME = 'vod.talvek.example'
export const PERSONAL_DATA = 'https://vod.talvek.example/donnees-personnelles'
export const ASSISTANCE = 'https://assistance.talvek.example/ciravel'
export const ASSISTANCE_NAME = 'assistance.talvek.example'
export const ASSISTANCE_DIGITAL_COPY = 'https://assistance.talvek.example/ciravel/copie-numerique'
export const ASSISTANCE_FORMER_PLAYER = 'https://assistance.talvek.example/ciravel/ancien-lecteur'
export const FORGOTTEN_PASSWORD = 'https://vod.talvek.example/mot-de-passe-oublie'
