/*
 * Drives the player's controls in a real browser with keys, pointer and hand-made events, and
 * checks the film's time, the layout and the events that reach the host. Each test starts its own
 * film with `playFilm`, which lasts 32 seconds, so a quick seek of 10 seconds moves the bar by
 * 31.25 percent. Seeks, transitions and idling take time, so their results are awaited with
 * `soon`, while direct `expect` calls check what must hold at that moment. Many tests pause first,
 * so that the time moves by seeks alone.
 */
import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { RecordStatus, VideoType } from '..'
import { coreOf } from '../testing/core-of'
import { playFilm, soon } from '../testing/player'

/**
 * Drops the common prefix, so that a quick seek reads `stream/seek/quick`.
 */
const names = (told: unknown[][]) => told.map(([name]) => String(name).replace('zelplayerui/user/', ''))
const bar = (root: HTMLElement) => root.querySelector<HTMLInputElement>('.zelplayerui__sprogress input')!

/**
 * Sends `input` without the closing `change`, so the drag stays open and each test decides how it
 * ends.
 */
function drag(root: HTMLElement, ...places: string[]) {
  for (const place of places) {
    bar(root).value = place
    bar(root).dispatchEvent(new Event('input'))
  }
}

test('held arrows and quick seeks move the bar, and the film follows once', async () => {
  const { player, root, told, control } = await playFilm()
  player.pause()
  await userEvent.click(control('avancer de 10 secondes'))
  await soon(() => expect(Math.round(player.getCurrentTime())).toBeGreaterThanOrEqual(10))
  expect(names(told)).toContain('stream/seek/quick')
  // The title is hidden during the seek, and comes back also while the film is paused.
  const title = root.querySelector('.zelplayerui__info-banner')!
  await soon(() => expect(title.matches('.zelplayerui__sr-only *')).toBe(false))

  player.focusPlayer()
  const before = player.getCurrentTime()
  const seeks = names(told).length
  // Three presses of the key before its release: from about 10 seconds they ask for -20, and the
  // film has to stop at 0. Each press is told to the host, though the film moves once.
  await userEvent.keyboard('{ArrowLeft>3/}')
  await soon(() => expect(player.getCurrentTime()).toBeLessThan(Math.max(1, before - 9)))
  expect(names(told.slice(seeks)).filter((name) => name === 'stream/seek/quick')).toHaveLength(3)
  expect(Number(bar(root).value)).toBe(0)
})

test('an arrow that is still down when the focus goes elsewhere counts as let go', async () => {
  const { player, root } = await playFilm()
  const elsewhere = document.body.appendChild(document.createElement('button'))
  onTestFinished(() => elsewhere.remove())
  player.pause()
  // The second place starts where the first seek ended: 0 to 10 seconds from the player, then 10
  // to 20 from the bar. The release goes to the other button, so the loss of focus alone has to
  // trigger each seek.
  for (const [place, past] of [
    [root, 9],
    [bar(root), 18],
  ] as const) {
    place.focus()
    await userEvent.keyboard('{ArrowRight>}')
    elsewhere.focus()
    await userEvent.keyboard('{/ArrowRight}')
    await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(past))
  }
  // The bar follows the film only while no input is open. Were the arrow still counted as held,
  // the bar would stay at its last target instead of going to 0.
  player.seek(0)
  await soon(() => expect(Number(bar(root).value)).toBe(0))
})

test('the bar stays where it is when an hour of a long film is over', async () => {
  const { player, root } = await playFilm()
  player.pause()
  const { playerStore } = coreOf(player)
  playerStore.duration = 7800
  const extents = new Set<string>()
  // Just before and just after the first hour, where the written time may grow longer, and close
  // to the end at 7800 seconds. Equal extents fall together in the set, so one entry means that
  // nothing moved.
  for (const time of [0, 3599, 3601, 7799]) {
    playerStore.currentTime = time
    await nextTick()
    const { left, width } = bar(root).getBoundingClientRect()
    extents.add(`${left} ${width}`)
  }
  expect([...extents]).toHaveLength(1)
})

test('a seek bar that is dragged and brought back to where it was lets the film go on', async () => {
  const { player, root, video } = await playFilm()
  player.enableSeekPreview(true)
  const start = bar(root).value
  // With the preview on, the first `input` pauses the film, and the bar has to remember that the
  // pause was its own. Back at its first value, the slider has nothing to report as changed.
  drag(root, '50', start)
  expect(video.paused).toBe(true)
  // The browser sends no `change` event then.
  bar(root).dispatchEvent(new PointerEvent('lostpointercapture'))
  await soon(() => expect(video.paused).toBe(false))
  await soon(() => expect(Number(bar(root).value)).toBeGreaterThan(Number(start)))
})

test('once the pointer has let a slider go, the keys are the film’s again', async () => {
  const { root } = await playFilm()
  const sliders = root.querySelectorAll<HTMLInputElement>('input[type=range]')
  expect(sliders).toHaveLength(2)
  for (const slider of sliders) {
    // A slider that kept the focus would take the arrows for itself instead of leaving them to the
    // player.
    slider.focus()
    slider.dispatchEvent(new PointerEvent('lostpointercapture'))
    expect(document.activeElement).toBe(root)
  }
})

test('who pauses the film while it is on its way to another place finds it paused after the next seek', async () => {
  const { player, root, video } = await playFilm()
  player.enableSeekPreview(true)
  drag(root, '50')
  bar(root).dispatchEvent(new Event('change'))
  // The bar paused the film for the preview and resumes it on `change`. This pause comes right
  // after, while the seek may still be under way, and has to win.
  player.pause()
  await soon(() => expect(player.getPlayerState()).toBe('PAUSED'))
  // The film is already paused now, so the bar must not take this pause for its own and play after
  // `change`. The target is 70 percent of 32 seconds, 22.4.
  drag(root, '70')
  bar(root).dispatchEvent(new Event('change'))
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(20))
  expect(video.paused).toBe(true)
})

test('the bar is dragged by keys with a spoken target, and not at all where the host forbids it', async () => {
  const { player, root, told } = await playFilm()
  player.pause()
  player.seek(4)
  // 4 of 32 seconds are 12.5 percent. Waiting for it matters, because the arrows count from the
  // bar's place.
  await soon(() => expect(bar(root).value).toBe('12.5'))
  bar(root).focus()
  // Two presses and no release: 4 + 10 + 10 = 24 seconds, or 75 percent. Until the key is let go
  // only the bar moves, which is why a single timeline seek is told afterwards.
  await userEvent.keyboard('{ArrowRight>2}')
  expect(Number(bar(root).value)).toBeCloseTo((24 / 32) * 100, 1)
  expect(bar(root).getAttribute('aria-valuetext')).toMatch(/secondes sur \d+ secondes/)
  await userEvent.keyboard('{/ArrowRight}')
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(23.9))
  expect(names(told).filter((name) => name === 'stream/seek/timeline')).toHaveLength(1)

  player.enableSeek(false)
  player.setDisabledSeekTooltip('Téléchargement en pause')
  await soon(() => expect(bar(root).disabled).toBe(true))
  expect(root.querySelector('[data-tooltip="Téléchargement en pause"]')).not.toBeNull()
  player.focusPlayer()
  // The title is hidden during a seek, so a key that may not seek must not leave it hidden.
  await userEvent.keyboard('{ArrowRight}')
  const title = root.querySelector('.zelplayerui__info-banner')!
  await soon(() => expect(title.matches('.zelplayerui__sr-only *')).toBe(false))
})

test('the bar of a recording that is still being made has the length that it is going to have', async () => {
  // In milliseconds: the recording is going to last 64 seconds, of which the film's 32 can be
  // played. The bar therefore takes half of the track.
  const content = { type: VideoType.RECORD, recordStatus: RecordStatus.RECORDING, duration: 64_000 }
  const { player, root } = await playFilm({ content })
  const track = root.querySelector('.zelplayerui__sprogress')!
  await soon(() => expect(bar(root).clientWidth / track.clientWidth).toBeCloseTo(0.5, 2))
  player.pause()
  // Percent of the part that can be played: 16 of 32 seconds. On the whole track of 64 seconds
  // that is a quarter, where the time above the bar has to stand.
  drag(root, '50')
  await soon(() =>
    expect(bar(root).getAttribute('aria-valuetext')).toBe('16 secondes sur 1 minute 4 secondes'),
  )
  const { left, width } = root.querySelector('.timecode-container')!.getBoundingClientRect()
  const place = left + width / 2 - track.getBoundingClientRect().left
  expect(place / track.clientWidth).toBeCloseTo(0.25, 2)

  player.setContentData({ ...content, recordStatus: RecordStatus.RECORDED })
  await soon(() => expect(bar(root).clientWidth).toBe(track.clientWidth))
})

test('volume keys act in steps, raise from silence, and stay in their range', async () => {
  const { player, root, told, control } = await playFilm()
  player.setVolume(0.7)
  await userEvent.click(control('Désactiver le son'))
  await soon(() => expect(player.getMute()).toBe(true))
  player.focusPlayer()
  // From silence the volume rises by one step from 0, so it becomes 0.1 and not 0.8, although it
  // was 0.7 before.
  await userEvent.keyboard('{ArrowUp}')
  await soon(() => expect([player.getMute(), player.getVolume()]).toEqual([false, 0.1]))
  // The first step leads from 0.1 to 0, and the second must not go below.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}')
  expect(told.findLast(([name]) => name === 'zelplayerui/user/volume/change')).toEqual([
    'zelplayerui/user/volume/change',
    { origin: 'key_press', level: 0 },
  ])
  expect(root.querySelectorAll('.volume-component')).toHaveLength(1)
})

test('after a volume key only the volume control shows, all of it, and an arrow still moves the film', async () => {
  const { player, root, control } = await playFilm({ isIdle: true })
  player.enable3DAudio(true)
  player.pause()
  player.focusPlayer()
  await soon(() => expect(root.matches('.noCursor')).toBe(true))
  await userEvent.keyboard('{ArrowDown}')
  await soon(() => expect(root.querySelector('.zelplayerui__toolbar__container--volume-only')).not.toBeNull())
  // The controls stay in the document while they are hidden, so finding one proves nothing:
  // opacity has to count too.
  const isVisible = (name: string) => control(name).checkVisibility({ opacityProperty: true })
  await soon(() => expect(isVisible('Audio 3D')).toBe(true))
  expect(isVisible('Langues')).toBe(false)
  await userEvent.keyboard('{ArrowRight}')
  await soon(() => expect(player.getCurrentTime()).toBeGreaterThan(9))
})

test('title and seek bar make room for the control under the pointer, until the player is too small', async () => {
  const { root, control } = await playFilm()
  const title = root.querySelector('.zelplayerui__info-banner')!
  // `mouseenter` does not bubble, so it has to be sent to the popover itself.
  control('Langues').closest('.zelplayerui__popover')!.dispatchEvent(new MouseEvent('mouseenter'))
  await soon(() => expect(title.matches('.zelplayerui__sr-only *')).toBe(true))
  // No `mouseleave` is sent: the smaller width alone has to bring the title back.
  root.parentElement!.style.width = '700px'
  await soon(() => expect(title.matches('.zelplayerui__sr-only *')).toBe(false))
})

test('the back button is reported to the host, who chooses the layouts that have it', async () => {
  const { told, root } = await playFilm({ enableBackForBreakpoints: 'md+' })
  // A click made by script has a `detail` of 0, like one made by keyboard, and the origin expected
  // here is `key_press`.
  root.querySelector<HTMLElement>('.zelplayerui__back-button')!.click()
  expect(told.at(-1)).toEqual(['zelplayerui/user/close', { origin: 'key_press' }])
  expect((await playFilm({ width: 700, enableBackForBreakpoints: 'md+' })).root.textContent).not.toContain(
    'Retour',
  )
})

test('at the upper edge tooltips stand below their control, also beside its slider', async () => {
  const { player, root, control } = await playFilm()
  player.addHeaderAction({ id: 'share', ariaLabel: 'Partager' })
  const bubble = () => root.querySelector('.zelplayerui__tooltip')!.getBoundingClientRect()
  const point = async (name: string) => {
    const button = await soon(() => control(name))
    button.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }))
    // Measured anew at each call, because the button may still move while the layout settles.
    return () => button.getBoundingClientRect()
  }
  const share = await point('Partager')
  await soon(() => expect(bubble().top).toBeGreaterThan(share().bottom))
  root.parentElement!.style.width = '700px'
  await soon(() => expect(root.matches('.sm')).toBe(true))
  const languages = await point('Langues')
  await soon(() => expect(bubble().top).toBeGreaterThan(languages().bottom))
  const volume = await point('Désactiver le son')
  // Here the tooltip stands to the left of its button, and still below the row of controls.
  await soon(() => expect(bubble().right).toBeLessThan(volume().left))
  expect(bubble().top).toBeGreaterThan(languages().bottom)
})

test('the tooltips of the first and the last button do not cover the film’s times', async () => {
  const { player, root, control } = await playFilm()
  player.pause()
  // The volume's slider takes the place of the times, which are about to come back when the pointer leaves it.
  await userEvent.hover(control('Désactiver le son'))
  await soon(() => expect(root.querySelector('.zelplayerui__sprogress')!.clientWidth).toBeLessThan(2))
  await userEvent.hover(await soon(() => control('Lecture')))
  const times = [...root.querySelectorAll('.zelplayerui__sprogress-time')]
  for (const name of ['Lecture', 'Passer en plein écran']) {
    control(name).dispatchEvent(new PointerEvent('pointerover', { bubbles: true }))
    await soon(() => {
      const bubble = root.querySelector('.zelplayerui__tooltip')!
      // The tooltip of the button before may still be there, so its text is checked before its
      // place.
      expect(bubble.textContent?.trim()).toBe(name)
      const { left, right } = bubble.getBoundingClientRect()
      const covered = times.map((time) => time.getBoundingClientRect())
      // Only the horizontal extents are compared: a tooltip counts as covering a time even if it
      // stands higher.
      expect(covered.filter((time) => time.right > left && time.left < right)).toEqual([])
    })
  }
})
