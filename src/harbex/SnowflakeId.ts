const SEQUENCE_BITS = 12n
const NODE_BITS = 10n

let lastMillisecond = 0
let sequence = 0

/** Identifiers that grow with time and never repeat within a process. */
export const SnowflakeId = {
  /** 64 bits as decimal text: milliseconds since 1970 (42), a node number of 0 (10), a sequence number (12). */
  getUUID(): string {
    const now = Date.now()
    if (now > lastMillisecond) {
      lastMillisecond = now
      sequence = 0
    } else if (++sequence >= 1 << Number(SEQUENCE_BITS)) {
      // The sequence is full: take the next millisecond early rather than repeat an identifier.
      lastMillisecond++
      sequence = 0
    }
    return ((BigInt(lastMillisecond) << (NODE_BITS + SEQUENCE_BITS)) | BigInt(sequence)).toString()
  },
}
