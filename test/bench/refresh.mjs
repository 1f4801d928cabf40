/**
 * Measures for how long a refresh of 5,000 titles, 200 of them on this machine, holds the page up, and what the progress
 * of ten downloads takes. After `node scripts/build.mjs`: `node test/bench/refresh.mjs <rounds>`
 */
import { setTimeout as delay } from 'node:timers/promises'
import { median, openArchives, withStore } from './archives.mjs'

const rounds = Number(process.argv[2] ?? 11)
/** Seconds. */
const PROGRESS = 20

/** The milliseconds of each task that took 50 or more. */
async function refresh(store) {
  const tasks = []
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()))
  observer.observe({ type: 'longtask' })
  await store.dispatch('Contents/fetchCategories', { offline: false })
  await new Promise((resolve) => setTimeout(resolve, 1000))
  observer.disconnect()
  return tasks.map(({ duration }) => duration)
}

async function pushProgress(store, seconds) {
  const videos = store.getters['Contents/getOfflineVideos'].slice(0, 10)
  for (let second = 0; second < seconds; second++) {
    for (const { id } of videos) {
      void store.dispatch('Contents/setDownloadProgress', {
        id,
        progress: second,
        progressById: { video: second },
      })
    }
    await new Promise((resolve) => setTimeout(resolve, 1000))
  }
}

/** Seconds that all processes of the browser have used so far. */
async function processorTime(page) {
  const session = await page.browser().target().createCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0)
}

const { withWindow, close } = await openArchives({ downloads: 200, seesNetwork: true })
try {
  await withWindow(async (page) => {
    await page.waitForSelector('.card')
    await page.waitForNetworkIdle({ idleTime: 5000 })
    const longest = []
    for (let round = 0; round < rounds; round++) {
      longest.push(Math.max(0, ...(await withStore(page, refresh))))
      await page.waitForNetworkIdle({ idleTime: 1000 })
    }
    const all = longest.map((time) => time.toFixed(0)).join(' ')
    console.log(
      `The longest task of a refresh: median ${median(longest).toFixed(0)} ms (${all}; 0 is below 50)`,
    )

    await delay(10_000)
    const start = await processorTime(page)
    await delay(PROGRESS * 1000)
    const idle = await processorTime(page)
    await withStore(page, pushProgress, PROGRESS)
    const busy = await processorTime(page)
    const share = ((busy - idle - (idle - start)) / PROGRESS) * 100
    console.log(`The progress of ten downloads: ${share.toFixed(1)} % of a core`)
  })
} finally {
  await close()
}
