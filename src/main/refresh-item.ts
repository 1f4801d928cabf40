import { AuthentState } from '@/constants'
import type { MenuHost } from '@/shell/types'

/** What the window reports of its reach to the platform. */
export type Reach = { authenticationState: AuthentState; networkOnLine: boolean; maintenanceMode: boolean }

/** Gives a function that takes each report, and enables the menu's refresh item while the platform is within reach. */
export function refreshItemFollower(menu: MenuHost): (reported: Partial<Reach>) => void {
  const reach: Reach = {
    authenticationState: AuthentState.Disconnected,
    networkOnLine: true,
    maintenanceMode: false,
  }
  return (reported) => {
    const { authenticationState, networkOnLine, maintenanceMode } = Object.assign(reach, reported)
    const item = menu.getApplicationMenu()?.findItem('refreshcontent')
    if (!item) return
    const inReach =
      authenticationState === AuthentState.Connected ||
      (authenticationState === AuthentState.Offline && networkOnLine)
    item.enabled = inReach && !maintenanceMode
  }
}
