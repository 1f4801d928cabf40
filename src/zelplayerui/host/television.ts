/** A made-up television, to which the page's film can be sent. */
import type ZelPlayerUI from '..'
import { CastState, ZelPlayerUiEvents } from '..'
import { Television } from '../testing/Television'
import { picture } from './pictures'

const icon =
  '<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><path d="M3 8V5.5h18v13h-6M3 12a6.5 6.5 0 0 1 6.5 6.5M3 15.5a3 3 0 0 1 3 3"/></svg>'

/**
 * Can run only once per page, because `customElements.define` throws for a name that is already
 * taken. The title is read at the call, so the content data have to be set before.
 */
export function provideTelevision(player: InstanceType<typeof ZelPlayerUI>): void {
  const television = new Television()
  const { title = '' } = player.getContentData() ?? {}
  television.film = {
    duration: 5430,
    metadata: { title, images: [{ url: picture('cover', title, 'wave', 3) }] },
  }
  // Lets the film on the television advance by one second per second, unless it is paused.
  setInterval(() => {
    if (!television.screen.isPaused) television.moveTo(television.screen.currentTime + 1)
  }, 1000)

  /** Stands in for the cast framework's own button. */
  class Launcher extends HTMLElement {
    connectedCallback() {
      this.innerHTML = icon
      this.onclick = () => {
        // Read before `connect` changes the state, since the colour and the delayed second step
        // depend on what it was at the click. A click while connected disconnects; any other shows
        // the connecting state for two seconds first.
        const isOn = player.getCastState() === CastState.CONNECTED
        television.connect(isOn ? 'NOT_CONNECTED' : 'CONNECTING')
        this.style.color = `var(--${isOn ? 'dis' : ''}connected-color)`
        if (!isOn) setTimeout(() => television.connect(), 2000)
      }
    }
  }
  customElements.define('google-cast-launcher', Launcher)

  player.enableCast()
  television.announce()
  // Loads the film anew once the connection stands, after two more seconds in which the player can
  // be seen connected but without a film.
  player.addEventListener('playerEvent', (...[name, state]) => {
    if (name !== ZelPlayerUiEvents.CAST_STATE_CHANGED || state !== CastState.CONNECTED) return
    setTimeout(() => player.load({ url: 'film' }), 2000)
  })
}
