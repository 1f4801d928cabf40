import type { SystemKind } from '../../types'

/** The application that wants to open the links of a scheme. */
export interface Applicant {
  system: SystemKind
  name: string
  environment: NodeJS.ProcessEnv
  home: string
  userData: string
  /** The path of its picture. */
  icon: string
  /** Starts the application. Ends with "--", so that a link can't add switches by closing the quotes around it. */
  command: string[]
}
