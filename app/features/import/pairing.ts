import type { ImportBatch, PairingCode } from '@fendles/core/wire/imports'

// The server's clock and this device's may be minutes apart. So times of the server are compared
// only with each other, and this device only counts how long ago it was answered.

/** `answeredAt` by this device's steady clock, in milliseconds. */
type ShownCode = PairingCode & { answeredAt: number }

/** The newest batch, and when this device asked for it by the same clock. */
export type LatestImport = { batch: ImportBatch | null; askedAt: number }

/** What has become of a code. */
export type Pairing =
  | { kind: 'waiting'; secondsLeft: number }
  | { kind: 'arriving' }
  | { kind: 'arrived'; batchId: string }
  | { kind: 'expired' }

type Facts = {
  code: ShownCode
  latest: LatestImport | undefined
  /** The server didn't answer the last time. */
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
  // Who has sent their notes may be back only now: the last answer can be from before they left.
  const hasLookedSince = latest !== undefined && latest.askedAt >= code.answeredAt + lifeMs
  return hasLookedSince || isUnanswered ? { kind: 'expired' } : { kind: 'waiting', secondsLeft: 0 }
}
