/**
 * Measures with 5,000 titles how soon the window shows what follows a change of screen, sort, filter or search text,
 * and how evenly its lists are scrolled. After `node scripts/build.mjs`: `node test/bench/library.mjs <rounds>`
 */
import { median, openArchives } from './archives.mjs'

const rounds = Number(process.argv[2] ?? 11)
/** Pixels for each frame: a screen's height in a quarter of a second. */
const SPEED = 60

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

/** Runs in the page: how long each frame stood while the list was scrolled. */
const scroll = async (speed) => {
  const list = document.querySelector('.view__container')
  const times = []
  for (let last; times.length < 300;) {
    const now = await new Promise(requestAnimationFrame)
    if (last) times.push(now - last)
    last = now
    const before = list.scrollTop
    list.scrollTop += speed
    if (list.scrollTop === before) break
  }
  return times
}

const { withWindow, close } = await openArchives()
try {
  await withWindow(async (page) => {
    await page.setViewport({ width: 1680, height: 1050 })
    await page.waitForSelector(anyCard)
    // What follows the start, such as the pictures kept on the disk, is over.
    await page.waitForNetworkIdle({ idleTime: 2000 })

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

    console.log(`Frames over 32 ms at ${SPEED} pixels a frame, to be none`)
    for (const [name, way] of [
      ['My videos', `press('Mes vidéos')`],
      ['a category', `press('Tout afficher')`],
      ['search', `router.push('/search')`],
    ]) {
      await page.evaluate(timeToPicture(way, anyCard))
      const frames = await page.evaluate(scroll, SPEED)
      const late = frames.filter((time) => time > 32)
      console.log(
        `  ${name.padEnd(20)} ${late.length} of ${frames.length}   longest ${Math.max(...frames).toFixed(0)} ms`,
      )
    }
  })
} finally {
  await close()
}
