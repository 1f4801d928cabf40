/*
 * Keeps two separate lists of host buttons, one for the toolbar and one for the header. Both are
 * filled through `added`, which refuses an id that its list already has. Each change assigns a new
 * array, because observers follow the fields and not the insides of the lists.
 */
import { ControlBarZone, ControlBarZonePosition } from '../enumerations'
import { log } from '../log'
import type { HostAction } from '../types'
import { Observable } from './Observable'

/** The host's own buttons. */
export class CustomUiStore extends Observable {
  toolbarActions: readonly HostAction[] = []
  headerActions: readonly HostAction[] = []
  showInfoPanelButton = true

  /** In the order in which they were added; any zone or position when not given. */
  toolbarActionsIn(zone?: ControlBarZone, position?: ControlBarZonePosition): HostAction[] {
    // A missing argument falls back to the action's own value, so that comparison holds. With only
    // `CONTROL_BAR_END` as position, the end actions of every zone come back.
    return this.toolbarActions.filter(
      (action) =>
        action.controlBar === (zone ?? action.controlBar) &&
        action.position === (position ?? action.position),
    )
  }

  addControlBarAction(action: HostAction): void {
    this.toolbarActions = added(this.toolbarActions, action)
  }

  removeControlBarAction(id: string): void {
    this.toolbarActions = this.toolbarActions.filter((action) => action.id !== id)
  }

  resetControlBarAction(): void {
    this.toolbarActions = []
  }

  addHeaderAction(action: HostAction): void {
    this.headerActions = added(this.headerActions, action)
  }

  removeHeaderAction(id: string): void {
    this.headerActions = this.headerActions.filter((action) => action.id !== id)
  }

  resetHeaderAction(): void {
    this.headerActions = []
  }

  reset(): void {
    Object.assign(this, new CustomUiStore())
  }
}

/** Completes the host's own record in place. */
function added(actions: readonly HostAction[], action: HostAction): readonly HostAction[] {
  if (actions.some(({ id }) => id === action.id)) {
    // A duplicate is logged, not thrown, and the caller gets its old list back.
    log.error(`CustomUiStore - ERROR - An action with ${action.id} already exists`)
    return actions
  }
  // Fills only what is null or undefined, and only after the duplicate check, so a refused action
  // stays unchanged.
  action.controlBar ??= ControlBarZone.PLAYBACK_CONTROL_BAR
  action.position ??= ControlBarZonePosition.CONTROL_BAR_END
  return [...actions, action]
}
