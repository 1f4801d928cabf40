/** What the window's services find in their page, for running them in Node.js against the operator's real services. */
import { Agent, fetch as request, type RequestInit } from 'undici'
import type { Configuration } from '@/configuration'
import { IPCEvents } from '@/ipcevents'
import { vi } from 'vitest'

export interface Page {
  /** Lines of the log, as they would reach the log file. */
  readonly lines: string[]
  /** Signs a customer on, as the sign-on page does. */
  signOn(customer: string): Promise<void>
}

/** `ca` is the text of the operator's certificate. */
export function openPage(config: Configuration, ca: string): Page {
  const dispatcher = new Agent({ connect: { ca } })
  const lines: string[] = []
  let cookie = ''
  vi.stubGlobal('fetch', (url: string, { credentials, headers, ...init }: RequestInit) => {
    const cookies = credentials === 'include' ? { cookie } : {}
    return request(url, { ...init, headers: { ...(headers as object), ...cookies }, dispatcher })
  })
  const answers: Record<string, unknown> = {
    [IPCEvents.GET_CONFIG]: config,
    [IPCEvents.GET_APPVERSION]: '4.4.0',
    [IPCEvents.GET_JEXID]: 'J',
  }
  vi.stubGlobal('window', {
    shell: {
      send: (_channel: string, record?: { text?: string }) => lines.push(record?.text ?? ''),
      sendSync: (channel: string) => structuredClone(answers[channel]),
      callSync: () => ({ engine: '140' }),
    },
  })
  return {
    lines,
    async signOn(customer) {
      const body = new URLSearchParams({ user: customer })
      const answer = await request(config.QUORIX!.SDK_URL!, { method: 'POST', body, dispatcher })
      cookie = answer.headers.getSetCookie()[0]!.split(';')[0]!
    },
  }
}
