import type { Logger } from '@/log'

/** Brings new versions of the application. */
export interface Updater {
  /** Checks are refused and the menu's update item is off. */
  readonly disabled: boolean
  /** A check that the user asked for shows dialogs; a silent one downloads by itself. */
  check(notify: boolean): void
  /** Offers to install an update that has been downloaded. */
  askToInstall(): void
  enableUpdate(): void
  disableUpdate(): void
}

/** Stands where the application cannot update itself. */
export function withoutUpdates(log: Logger): Updater {
  return {
    disabled: true,
    check: () => log.info('checkForUpdate - update is disabled, cannot check for update'),
    askToInstall: () => undefined,
    enableUpdate: () => undefined,
    disableUpdate: () => undefined,
  }
}
