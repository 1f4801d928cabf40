/** The wizard's steps in their order: the place of each is also its number. */
export const STEPS = {
  WELCOME: 'welcome',
  DIRECTORY: 'directory',
  SELECTION: 'selection',
  QUALITY: 'quality',
  END: 'end',
} as const
export type STEPS = (typeof STEPS)[keyof typeof STEPS]

export const steps = Object.values(STEPS)

/** What the wizard gives to each step. */
export interface StepProps {
  step: number
  /** The first page has no number and does not count. */
  total: number
}
