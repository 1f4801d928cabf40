/** A customer's side of the services, for their tests: real requests, one address after the other. */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Agent, request } from 'undici'
import { OperatorControl } from '../control-client'
import { startOperator } from '../start-operator'
import type { RunningOperator } from '../start-operator'

/** An operator for one test file, with nothing remembered. */
export async function testOperator() {
  const folder = await mkdtemp(join(tmpdir(), 'operator-'))
  const operator = await startOperator({ port: 0, folder, fresh: true })
  return {
    address: operator.address,
    control: new OperatorControl(operator.address, await readFile(operator.certificate, 'utf8')),
    client: () => TestClient.of(operator),
    close: async () => {
      await operator.close()
      await rm(folder, { recursive: true })
    },
  }
}

export interface Reply {
  status: number
  headers: Record<string, string | string[] | undefined>
  body: Buffer
  text: string
  /** The body read as JSON. */
  json: () => unknown
}

export class TestClient {
  cookie = ''
  token = ''

  private constructor(
    readonly address: string,
    readonly dispatcher: Agent,
  ) {}

  static async of(operator: RunningOperator): Promise<TestClient> {
    const ca = await readFile(operator.certificate, 'utf8')
    return new TestClient(operator.address, new Agent({ connect: { ca } }))
  }

  /** `line` is "GET /path"; a text body is sent as a form, bytes as they are, anything else as JSON. */
  async send(line: string, body?: unknown, headers: Record<string, string> = {}): Promise<Reply> {
    const [method = '', path = ''] = line.split(' ')
    const raw = typeof body === 'string' || body instanceof Uint8Array
    const type = typeof body === 'string' ? 'application/x-www-form-urlencoded' : 'application/json'
    const answer = await request(this.address + path, {
      method: method as 'GET',
      dispatcher: this.dispatcher,
      headers: {
        ...(body !== undefined && !(body instanceof Uint8Array) && { 'content-type': type }),
        ...(this.cookie && { cookie: this.cookie }),
        ...(this.token && { tv_token: `Bearer ${this.token}` }),
        ...headers,
      },
      body: raw ? body : body === undefined ? undefined : JSON.stringify(body),
    })
    const bytes = Buffer.from(await answer.body.arrayBuffer())
    const text = bytes.toString()
    return {
      status: answer.statusCode,
      headers: answer.headers,
      body: bytes,
      text,
      json: () => JSON.parse(text),
    }
  }

  /** Signs on by the card of this customer and takes a token. */
  async signOn(user: string): Promise<void> {
    const page = await this.send('POST /sso/page?service=wnx&webViewMode=1.1', `user=${user}`)
    this.cookie = [page.headers['set-cookie'] ?? []].flat()[0]?.split(';')[0] ?? ''
    await this.renewToken()
  }

  async renewToken(): Promise<void> {
    const answer = await this.send('GET /tvinit/token?rightNature=NATIVE&originId=12U&rightType=INTERNET')
    this.token = (answer.json() as { token: string }).token
  }
}
