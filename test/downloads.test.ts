/*
 * Starts the application in a home of its own, sends two calls to its engine through a page, and
 * follows the fragment server from the port in the output until its address stops answering.
 */
import { expect, test } from 'vitest'
import { startApplication, temporaryHome, eventually } from './application'
import { askEngine } from './download-engine'

test('a page of the application reaches the download engine, and the fragment server ends with it', async () => {
  const home = await temporaryHome()
  const application = await startApplication(home.path)
  try {
    const page = await application.page('/index.html')
    expect(await askEngine(page, 'getList')).toEqual([])
    await expect(askEngine(page, 'info', '..')).rejects.toThrow()

    const port = await eventually('the fragment server listens', () =>
      /content served on port: (\d+)/.exec(application.output())?.at(1),
    )
    const served = () =>
      fetch(`http://127.0.0.1:${port}/movies/unknown/manifest.mpd`).then((answer) => answer.text())
    expect(await served()).toBe('Cannot find manifest')
    await application.stop()
    // Success and failure swap places here: an answer means keep waiting, a failed fetch means
    // that the server is gone.
    await eventually('the fragment server has ended', () =>
      served().then(
        () => undefined,
        () => true,
      ),
    )
  } finally {
    await application.stop('SIGKILL')
    await home.remove()
  }
})
