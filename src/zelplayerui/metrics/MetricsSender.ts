/** When it was built, in milliseconds since the epoch; what it is; what it says. */
export type MetricsRecord = [date: number, type: string, payload: object]

/** Posts records and forgets them: one that is lost is made up for by the next, which tells of the whole session. */
export class MetricsSender {
  private url: string | undefined

  /** `timeout` in milliseconds. */
  constructor(private readonly timeout = 5000) {}

  /** Without an address nothing is sent. */
  setUrl(url: string | undefined): void {
    this.url = url
  }

  send(record: MetricsRecord): void {
    if (!this.url) return
    fetch(this.url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json; charset=UTF-8' },
      body: JSON.stringify(record),
      signal: AbortSignal.timeout(this.timeout),
    }).catch(() => undefined)
  }
}
