import { expect, test } from 'vitest'
import { startApplication, temporaryHome, eventually } from './application'

test('a page of the application reaches the download engine, and the fragment server ends with it', async () => {
  const home = await temporaryHome()
  const application = await startApplication(home.path)
  try {
    const page = await application.page('/index.html')
    const ask = (method: string, args: unknown[]) =>
      page.evaluate(
        async (name, text) => {
          const shell = window.shell!
          const promiseId = `${name}-${Date.now()}`
          const reply = new Promise((resolve) => {
            shell.on('harbexFrontEnd', (message) => {
              if ((message as { promiseId?: string }).promiseId === promiseId) resolve(message)
            })
          })
          shell.send('harbexBackEnd', {
            promiseId,
            method: `downloads.${name}`,
            windowId: shell.callSync('window.id'),
            args: text,
          })
          return reply
        },
        method,
        JSON.stringify({ ...args }),
      )
    expect(await ask('getList', [])).toMatchObject({ status: 'OK', result: [] })
    expect(await ask('info', ['..'])).toMatchObject({ status: 'ERROR' })

    const port = await eventually('the fragment server listens', () =>
      /content served on port: (\d+)/.exec(application.output())?.at(1),
    )
    const served = () =>
      fetch(`http://127.0.0.1:${port}/movies/unknown/manifest.mpd`).then((answer) => answer.text())
    expect(await served()).toBe('Cannot find manifest')
    await application.stop()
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
