/** `date` is when the record was built, in milliseconds since the epoch. */
export type MetricsRecord = [date: number, type: string, payload: object]

/** Posts records without a retry: the next record covers the whole session, and so all that a lost one said. */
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
