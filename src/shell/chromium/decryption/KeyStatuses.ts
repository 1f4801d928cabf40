import { fromHex, toHex } from './bytes'

/** Status by key id; as the standard wants it, ids are equal when their bytes are. */
export class KeyStatuses implements Iterable<[ArrayBuffer, MediaKeyStatus]> {
  private readonly statuses: ReadonlyMap<string, MediaKeyStatus>

  constructor(statuses: Iterable<readonly [id: string, status: MediaKeyStatus]> = []) {
    this.statuses = new Map(statuses)
  }

  get size(): number {
    return this.statuses.size
  }

  get(keyId: BufferSource): MediaKeyStatus | undefined {
    const bytes = ArrayBuffer.isView(keyId)
      ? new Uint8Array(keyId.buffer, keyId.byteOffset, keyId.byteLength)
      : keyId
    return this.statuses.get(toHex(new Uint8Array(bytes)))
  }

  has(keyId: BufferSource): boolean {
    return this.get(keyId) !== undefined
  }

  *[Symbol.iterator](): Generator<[ArrayBuffer, MediaKeyStatus]> {
    for (const [id, status] of this.statuses) yield [fromHex(id).buffer, status]
  }

  forEach(visit: (status: MediaKeyStatus, keyId: ArrayBuffer, statuses: this) => void): void {
    for (const [id, status] of this) visit(status, id, this)
  }
}
