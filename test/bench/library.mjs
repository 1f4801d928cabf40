/**
 * Measures with 5,000 titles how soon the window shows what follows a change of screen, sort, filter or search text,
 * and how evenly its lists are scrolled. After `node scripts/build.mjs`: `node test/bench/library.mjs <rounds>`
 */
import { setTimeout as delay } from 'node:timers/promises'
import { median, openArchives } from './archives.mjs'

const rounds = Number(process.argv[2] ?? 11)

/** Runs in the page: the milliseconds from the change until the frame that shows its last effect is drawn. */
const timeToPicture = (change, wanted) => `(async () => {
  const { $router: router, $store: store } = document.querySelector('#app').__vue_app__.config.globalProperties
  const press = (text) => [...document.querySelectorAll('button')].find((each) => each.innerText.trim() === text).click()
  const type = (text) => {
    const box = document.querySelector('.search-input input')
    box.value = text
    box.dispatchEvent(new Event('input', { bubbles: true }))
  }
  const frame = () => new Promise((resolve) => requestAnimationFrame(() => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = resolve
    port2.postMessage('')
  }))
  await frame()
  const start = performance.now()
  ${change}
  do await frame()
  while (!document.querySelector(${JSON.stringify(wanted)}))
  return performance.now() - start
})()`

const anyCard = '.card'
const changes = [
  ['Downloads', `press('Mes téléchargements')`, '.list-view__empty'],
  ['My videos', `press('Mes vidéos')`, anyCard],
  ['  by title', `store.dispatch('Parameters/sortContent', { sort: 'alpha' })`, anyCard],
  ['  latest first', `store.dispatch('Parameters/sortContent', { sort: 'creation_date' })`, anyCard],
  ['a category', `press('Tout afficher')`, '.filter-chips'],
  ['  for all audiences', `press('Tout public')`, anyCard],
  ['  rentals', `store.dispatch('Parameters/filterContent', { filter: 'rent' })`, '.filter-chips'],
  ['  everything', `store.dispatch('Parameters/filterContent', { filter: 'all' })`, anyCard],
  ['search', `router.push('/search')`, anyCard],
  ...['l', 'le', 'le ', 'les', 'les ', 'la', ''].map((text) => [
    `  "${text}"`,
    `type('${text}')`,
    '#main-view',
  ]),
]

/** Pixels a second: the height of the screen in less than a third of a second. */
const SPEED = 3600
/** Beside the cards: a card under the pointer would be drawn anew when the list comes to rest. */
const place = { x: 1650, y: 525 }

/** Milliseconds between the frames that the browser drew while the wheel scrolled the screen's list. */
async function scroll(page, devTools, length) {
  const wheel = {
    ...place,
    yDistance: -length,
    speed: SPEED,
    gestureSourceType: 'mouse',
    preventFling: true,
  }
  await page.tracing.start({ categories: ['disabled-by-default-devtools.timeline.frame'] })
  await devTools.send('Input.synthesizeScrollGesture', wheel)
  const { traceEvents } = JSON.parse(new TextDecoder().decode(await page.tracing.stop()))
  // The first can be from before the wheel turned.
  const [, ...draws] = traceEvents.filter(({ name }) => name === 'DrawFrame').map(({ ts }) => ts / 1000)
  return draws.slice(1).map((time, index) => time - draws[index])
}

const roomBelow = `(({ scrollHeight, clientHeight, scrollTop }) => scrollHeight - clientHeight - scrollTop)(
  document.querySelector('.view__container'),
)`

const { withWindow, close } = await openArchives()
try {
  await withWindow(async (page) => {
    await page.setViewport({ width: 1680, height: 1050 })
    await page.waitForSelector(anyCard)
    // Until the work that follows the start is over.
    await delay(3000)

    const times = changes.map(() => [])
    for (let round = 0; round < rounds; round++) {
      for (const [index, [, change, wanted]] of changes.entries())
        times[index].push(await page.evaluate(timeToPicture(change, wanted)))
    }
    console.log('Milliseconds to the picture, to be below 100')
    for (const [index, [name]] of changes.entries()) {
      const [middle, longest] = [median(times[index]), Math.max(...times[index])]
      console.log(`  ${name.padEnd(20)} median ${middle.toFixed(0)}   longest ${longest.toFixed(0)}`)
    }

    console.log(`Frames over 32 ms at ${SPEED} pixels a second, to be none`)
    const devTools = await page.createCDPSession()
    // The browser takes its time for the first gesture of all.
    await scroll(page, devTools, 100)
    const screens = [
      ['My videos', `press('Mes vidéos')`, []],
      ['a category', `press('Tout afficher')`, []],
      ['search', `router.push('/search')`, []],
    ]
    for (let round = 0; round < rounds; round++) {
      for (const [, way, frames] of screens) {
        await page.evaluate(timeToPicture(way, anyCard))
        const length = await page.evaluate(roomBelow)
        frames.push(...(await scroll(page, devTools, Math.min(length, 18_000))))
      }
    }
    for (const [name, , frames] of screens) {
      const late = frames.filter((time) => time > 32)
      console.log(
        `  ${name.padEnd(20)} ${late.length} of ${frames.length}   longest ${Math.max(...frames).toFixed(0)} ms`,
      )
    }
  })
} finally {
  await close()
}
