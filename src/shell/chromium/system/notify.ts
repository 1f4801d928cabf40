import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { SystemKind } from '../../types'
import { askPowerShell } from './power-shell'

const run = promisify(execFile)

const SERVICE = 'org.freedesktop.Notifications'

/** Who speaks, and the path of his picture. */
export interface Sender {
  name: string
  icon: string
  environment: NodeJS.ProcessEnv
}

type Notify = (title: string, body: string, sender: Sender) => Promise<void>

/** Shows a notification in the application's name. Rejects where the system shows none for programs like this one. */
export const notify = (system: SystemKind, ...notification: Parameters<Notify>): Promise<void> =>
  notifiers[system](...notification)

const notifiers: Record<SystemKind, Notify> = {
  async linux(title, body, { name, icon, environment }) {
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
  },

  async win32(title, body, { name, environment }) {
    const lines = [title, body].map((line) => `<text>${escapeMarkup(line)}</text>`).join('')
    const toast = `<toast><visual><binding template="ToastGeneric">${lines}</binding></visual></toast>`
    await askPowerShell(TOAST, { ...environment, TOAST_SENDER: name, TOAST: toast })
  },

  // Notifications belong to application bundles, and the windows' bundle is the browser's.
  darwin: () => Promise.reject(new Error('Only bundles can notify')),
}

/** Windows shows the name under which the sender is registered. */
const TOAST = String.raw`$ErrorActionPreference = 'Stop'
$key = 'HKCU:\Software\Classes\AppUserModelId\' + $env:TOAST_SENDER
$null = New-Item $key -Force
$null = New-ItemProperty $key -Name DisplayName -Value $env:TOAST_SENDER -Force
$null = [Windows.UI.Notifications.ToastNotificationManager, Windows.UI.Notifications, ContentType = WindowsRuntime]
$null = [Windows.Data.Xml.Dom.XmlDocument, Windows.Data.Xml.Dom, ContentType = WindowsRuntime]
$text = New-Object Windows.Data.Xml.Dom.XmlDocument
$text.LoadXml($env:TOAST)
$toast = New-Object Windows.UI.Notifications.ToastNotification $text
[Windows.UI.Notifications.ToastNotificationManager]::CreateToastNotifier($env:TOAST_SENDER).Show($toast)`

const escapeMarkup = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
