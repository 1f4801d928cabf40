/*
 * Mounts small visual components in a real browser and checks what the user would get: computed
 * colours, measured boxes, the element found at a point, focus and accessible names. `show` takes
 * a render function and hands back the root that the tests query. A real layout is needed, since
 * the widths, the clipping and the tooltip's position come from the browser and not from the
 * components' markup.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { CsaLevel } from '@/constants'
import { show } from '@/renderer/testing/show'
import BackButton from './BackButton.vue'
import Badge from './Badge.vue'
import CircleProgress from './CircleProgress.vue'
import CsaIcon from './CsaIcon.vue'
import IconTooltip from './IconTooltip.vue'
import ProgressBar from './ProgressBar.vue'

test('the ring shows the state of the download', () => {
  // The browser reports computed colours in `rgb()` form, and a fully transparent stroke as
  // `rgba(0, 0, 0, 0)`, so the expected values are written that way.
  const clear = 'rgba(0, 0, 0, 0)'
  const [accent, white, error] = ['rgb(255, 122, 43)', 'rgb(250, 247, 243)', 'rgb(255, 89, 100)']
  // With a threshold of 1, a value of 0.5 leaves the arc transparent and a value of 1 colours it:
  // the threshold itself counts as reached. The last case sets both flags to show that an error
  // wins over a pause.
  const cases: [
    props: InstanceType<typeof CircleProgress>['$props'],
    glyph: string,
    track: string,
    arc: string,
  ][] = [
    [{}, '\ue9ba 42', `${white} 0px`, accent],
    [{ progress: true, readyThreshold: 1 }, '\ue9ba 24', `${white} 5px`, clear],
    [{ value: 0.5, readyThreshold: 1 }, '\ue9ba 24', `${white} 5px`, clear],
    [{ value: 1, readyThreshold: 1 }, '\ue9ba 24', `${white} 5px`, accent],
    [{ value: 50, paused: true }, '\ueb21 24', `${white} 5px`, accent],
    [{ value: 50, paused: true, error: true }, '\ue9d7 28', `${error} 5px`, error],
  ]
  // All cases are mounted together, so the rings come back in the order of the table. The index
  // used further down relies on that.
  const root = show(() => cases.map(([props]) => h(CircleProgress, props)))
  const rings = [...root.querySelectorAll('svg')].map((ring) => {
    // Relies on the order within the SVG: the track is the first circle, the arc the second.
    const [track, arc] = [...ring.querySelectorAll('circle')].map((circle) => getComputedStyle(circle))
    const glyph = ring.querySelector('text')!
    return [
      `${glyph.textContent?.trim()} ${glyph.getAttribute('font-size')}`,
      `${track!.stroke} ${track!.strokeWidth}`,
      arc!.stroke,
    ]
  })
  // Drops the props of each case and keeps the three strings to compare.
  expect(rings).toEqual(cases.map(([, ...expected]) => expected))
  // Index 4 is the paused ring at value 50. Its dash offset must be half of the dash length, which
  // leaves half of the circle drawn.
  const [whole, drawn] = ['stroke-dasharray', 'stroke-dashoffset'].map((name) =>
    Number(root.querySelectorAll('.progress-value')[4]!.getAttribute(name)),
  )
  expect(drawn! / whole!).toBeCloseTo(0.5)
})

test('the ring is a button until it is disabled', async () => {
  const disabled = ref(false)
  const onClick = vi.fn()
  // `disabled.value` is read inside the render function, so changing the ref later renders the
  // ring again.
  show(() => h(CircleProgress, { value: 35.8, disabled: disabled.value, onClick, 'aria-label': 'Pause' }))
  const ring = page.getByRole('button', { name: 'Pause' })
  // The percentage is cut, not rounded: 35.8 is read out as 35.
  await expect.element(ring).toHaveAccessibleDescription('35 %')
  await userEvent.click(ring)
  await userEvent.keyboard('{Enter}')
  // One call for the click and one for Enter, which reaches the ring because the click focused it.
  // The empty lists show that the handler gets no arguments.
  expect(onClick.mock.calls).toEqual([[], []])

  disabled.value = true
  // Waiting for the attribute makes sure that the new state is rendered before the ring is tried
  // again.
  await expect.element(ring).toHaveAttribute('aria-disabled', 'true')
  await userEvent.keyboard('{Enter}')
  // Sent straight to the element, so the component itself has to ignore it, whatever the pointer
  // styles are.
  ring.element().dispatchEvent(new MouseEvent('click'))
  expect(onClick).toHaveBeenCalledTimes(2)
  // A disabled ring keeps the focus, so a keyboard user does not lose his place.
  await expect.element(ring).toHaveFocus()
})

test('the bar is filled as far as its value says', () => {
  const root = show(() =>
    h(
      'div',
      { style: 'width: 200px' },
      [0, 0.5, 1].map((value) => h(ProgressBar, { value })),
    ),
  )
  const widths = [...root.querySelectorAll('.progress-value')].map(
    (fill) => fill.getBoundingClientRect().width,
  )
  expect(widths).toEqual([0, 100, 200])
})

test('the age rating has its glyph and its words; none for everybody', () => {
  const root = show(() => [h(CsaIcon, { level: CsaLevel.Csa16 }), h(CsaIcon)])
  const [rated, open] = root.querySelectorAll<HTMLElement>('.csa-icon')
  expect([rated?.className, rated?.title]).toEqual(['csa-icon icon-csa16', 'interdit aux moins de 16 ans'])
  // The `title` property is an empty string for a missing attribute too; `hasAttribute` tells the
  // two apart.
  expect([open?.className, open?.hasAttribute('title')]).toEqual(['csa-icon', false])
})

test('a tooltip stands below its icon, and wholly in the window', () => {
  const style = (place: string) => `position: absolute; width: 200px; ${place}`
  // The second box is 200 pixels wide and reaches 184 past the right edge, which leaves 16 in the
  // window: just the icon, 8 pixels of padding on either side. The added style lets the tooltip's
  // pseudo-element take pointer hits, without which it could not be found by position.
  const root = show(() => [
    h('div', { style: style('left: 200px') }, h(IconTooltip, { icon: 'icon-tick', tooltip: 'Téléchargée' })),
    h(
      'div',
      { style: style('right: -184px') },
      h(IconTooltip, { icon: 'icon-tick', tooltip: 'Téléchargée' }),
    ),
    h(
      'style',
      '.icon-tick { font-size: 0; padding: 8px } .wnxtooltip::after { pointer-events: auto !important }',
    ),
  ])
  const [inside, atEdge] = [...root.querySelectorAll('.wnxtooltip')].map((icon) => {
    icon.classList.add('hover')
    const { bottom } = icon.getBoundingClientRect()
    // A hit on a pseudo-element returns the element it belongs to. Probing each pixel column 25
    // pixels below the icon therefore yields the columns that the tooltip covers.
    const covered = Array.from({ length: innerWidth }, (_, x) => x).filter(
      (x) => document.elementFromPoint(x, bottom + 25) === icon,
    )
    return { left: covered[0]!, right: covered.at(-1)! + 1 }
  })
  // The first icon starts at 200 and is 16 wide, so its middle is 208, and the tooltip has to be
  // centred there.
  expect((inside!.left + inside!.right) / 2).toBeCloseTo(208, 0)
  // Both tooltips have the same text. Were the second one cut off by the window, fewer columns
  // would be hit and its width would be smaller.
  expect(atEdge!.right - atEdge!.left).toBe(inside!.right - inside!.left)
})

test('a badge cuts what its disc cannot hold', () => {
  const root = show(() => h(Badge, { value: 12345, style: '--play-size: 40px; --badge-font-size: 30px' }))
  const value = root.querySelector('.badge-value')!
  expect(root.querySelector('.badge')!.getBoundingClientRect()).toMatchObject({ width: 40, height: 40 })
  // `scrollWidth` counts the whole text and `clientWidth` what fits, so a larger first value means
  // that digits are cut off.
  expect(value.scrollWidth).toBeGreaterThan(value.clientWidth)
})

test('the way back is taken with a click or Enter, and the screen around it hears neither', async () => {
  const [onClick, onScreen] = [vi.fn(), vi.fn()]
  show(() => h('div', { onClick: onScreen }, h(BackButton, { onClick })))
  await userEvent.click(page.getByRole('link', { name: 'Retour' }))
  // Space does not activate a link, so the two calls expected below come from the click and Enter.
  await userEvent.keyboard(' ')
  await userEvent.keyboard('{Enter}')
  expect(onClick.mock.calls).toEqual([[], []])
  expect(onScreen).not.toHaveBeenCalled()
})
