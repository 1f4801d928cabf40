/** The player's pictures, by the name of their file. They are drawn in the colour of the text around them. */
import { type FunctionalComponent, h } from 'vue'
import audio3d from './audio-3d.svg?raw'
import audioDescription from './audio-description.svg?raw'
import back from './back.svg?raw'
import close from './close.svg?raw'
import csa10 from './csa-10.svg?raw'
import csa12 from './csa-12.svg?raw'
import csa16 from './csa-16.svg?raw'
import csa18 from './csa-18.svg?raw'
import down from './down.svg?raw'
import error from './error.svg?raw'
import forward from './forward.svg?raw'
import fullscreenLeave from './fullscreen-leave.svg?raw'
import fullscreen from './fullscreen.svg?raw'
import hearingImpaired from './hearing-impaired.svg?raw'
import information from './information.svg?raw'
import languages from './languages.svg?raw'
import pause from './pause.svg?raw'
import play from './play.svg?raw'
import quickseekBack from './quickseek-back.svg?raw'
import quickseekForward from './quickseek-fwd.svg?raw'
import volumeHigh from './volume-high.svg?raw'
import volumeLow from './volume-low.svg?raw'
import volumeMid from './volume-mid.svg?raw'
import volumeOff from './volume-off.svg?raw'
import warning from './warning.svg?raw'

const icons = {
  'audio-3d': audio3d,
  'audio-description': audioDescription,
  back,
  close,
  'csa-10': csa10,
  'csa-12': csa12,
  'csa-16': csa16,
  'csa-18': csa18,
  down,
  error,
  forward,
  fullscreen,
  'fullscreen-leave': fullscreenLeave,
  'hearing-impaired': hearingImpaired,
  information,
  languages,
  pause,
  play,
  'quickseek-back': quickseekBack,
  'quickseek-fwd': quickseekForward,
  'volume-high': volumeHigh,
  'volume-low': volumeLow,
  'volume-mid': volumeMid,
  'volume-off': volumeOff,
  warning,
}
export type IconName = keyof typeof icons
/** The parts in `on-request` bring their own drawings, as texts of SVG. */
export type Icon = IconName | { drawing: string }

/** As large as its font by default. Screen readers skip it, so the element around it has to say what it means. */
export const PlayerIcon: FunctionalComponent<{ name: Icon }> = ({ name }) =>
  h('span', {
    class: 'zelplayerui__icon',
    'aria-hidden': 'true',
    innerHTML: typeof name === 'string' ? icons[name] : name.drawing,
  })
PlayerIcon.props = ['name']
