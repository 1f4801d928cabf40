/** Films, manifests and licences of the operator's media host, as plain functions for a server to mount. */
export { answerLicence, serviceCertificate } from './licences'
export type { LicencePolicy } from './licences'
export { madeUpTitle, mostMadeUp } from './made-up-title'
export { answerMedia, sampleTitles } from './titles'
