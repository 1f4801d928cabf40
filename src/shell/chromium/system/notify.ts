import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const run = promisify(execFile)

const SERVICE = 'org.freedesktop.Notifications'

/** Who speaks, and the path of his picture. */
export interface Sender {
  name: string
  icon: string
  environment: NodeJS.ProcessEnv
}

/**
 * Shows a notification of a Linux desktop. One of the browser would bear the browser's name and picture, a dead link
 * and a button for the browser's settings. Rejects where the desktop shows no notifications.
 */
export async function notify(
  title: string,
  body: string,
  { name, icon, environment }: Sender,
): Promise<void> {
  const [replaced, actions, hints, duration] = ['0', '[]', '{}', '-1']
  // The program reads texts in the form of JSON.
  const text = (words: string) => JSON.stringify(words)
  await run(
    'gdbus',
    [
      ...['call', '--session', '--dest', SERVICE, '--object-path', `/${SERVICE.replaceAll('.', '/')}`],
      ...['--method', `${SERVICE}.Notify`, '--'],
      ...[text(name), replaced, text(icon), text(title), text(escapeMarkup(body))],
      ...[actions, hints, duration],
    ],
    { env: environment, timeout: 5000 },
  )
}

const escapeMarkup = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
