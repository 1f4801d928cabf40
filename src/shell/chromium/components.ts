import type { DecryptionComponents } from '../types'

export function createComponents(): DecryptionComponents {
  return {
    whenReady: async () => undefined,
    status: () => ({}),
    setUpdatesEnabled: () => undefined,
  }
}
