import type { ImportBatch, PairingCode } from '@fendles/core/wire/imports'

// The clocks of the server and this device can differ by minutes. So a time from one is never compared with a time from
// the other.

/** `answeredAt` is when this device received the code, in milliseconds on its monotonic clock. */
type ShownCode = PairingCode & { answeredAt: number }

/** The latest batch, and when this device asked for it, on its monotonic clock. */
export type LatestImport = { batch: ImportBatch | null; askedAt: number }

/** The state of a code with which notes from other apps can be uploaded to this library. */
export type Pairing =
  | { kind: 'waiting'; secondsLeft: number }
  | { kind: 'arriving' }
  | { kind: 'arrived'; batchId: string }
  | { kind: 'expired' }

type Facts = {
  code: ShownCode
  latest: LatestImport | undefined
  /** The last request to the server failed. */
  isUnanswered: boolean
  now: number
}

export function pairingOf({ code, latest, isUnanswered, now }: Facts): Pairing {
  const batch = latest?.batch
  if (batch && Date.parse(batch.createdAt) >= Date.parse(code.issuedAt)) {
    if (batch.status === 'parsing') return { kind: 'arriving' }
    return { kind: 'arrived', batchId: batch.id }
  }
  const lifeMs = Date.parse(code.expiresAt) - Date.parse(code.issuedAt)
  const leftMs = lifeMs - Math.max(0, now - code.answeredAt)
  if (leftMs > 0) return { kind: 'waiting', secondsLeft: Math.ceil(leftMs / 1000) }
  // Ask once more after the code has expired, because notes may have been sent just before that.
  const hasLookedSince = latest !== undefined && latest.askedAt >= code.answeredAt + lifeMs
  return hasLookedSince || isUnanswered ? { kind: 'expired' } : { kind: 'waiting', secondsLeft: 0 }
}
