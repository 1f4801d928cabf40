import { type App, type AppContext, type Component, h, render } from 'vue'
import { removeFromDom } from '@/renderer/utils/dom'

let application: AppContext | undefined
let made = 0

/** Elements made on demand see the plug-ins, the store and the router of this application. */
export function makeElementsFor(app: App): void {
  application = app._context
}

/** With an id prefix of its own: Vue counts ids from 0 in each tree, so a label could name another tree's element. */
function ownContext(): AppContext | null {
  if (!application) return null
  const config = Object.assign(Object.create(application.config), { idPrefix: `on-demand-${++made}` })
  return { ...application, config }
}

export interface OnDemandElement<Exposed> {
  /** What the component exposes. */
  readonly exposed: Exposed
  destroy(): void
}

/**
 * Shows a component over everything that is there: at the end of the window's root element, until `destroy`. For
 * messages and dialogs that any part of the window may raise. A name is that of a component of the application.
 */
export function showOnDemand<Exposed = unknown>(
  component: Component | string,
  props: Record<string, unknown>,
): OnDemandElement<Exposed> {
  const element = document.createElement('div')
  const node = h(typeof component === 'string' ? named(component) : component, props)
  node.appContext = ownContext()
  document.getElementById('app')?.append(element)
  render(node, element)
  return {
    exposed: node.component?.exposed as Exposed,
    destroy() {
      render(null, element)
      removeFromDom(element)
    },
  }
}

function named(name: string): Component {
  const component = application?.components[name]
  if (!component) throw new Error(`The application has no component ${name}`)
  return component
}
