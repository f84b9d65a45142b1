import type { ImportBatch } from '@fendles/core/wire/imports'
import { expect, test } from 'vitest'
import { type Pairing, pairingOf } from './pairing'

// `issuedAt` and `expiresAt` are on the server's clock, `answeredAt` is on the device's monotonic clock.
const code = {
  code: 'K7MQ2FXP',
  issuedAt: '2031-05-04T10:00:00.000Z',
  expiresAt: '2031-05-04T10:10:00.000Z',
  answeredAt: 5000,
}
const END = code.answeredAt + 10 * 60_000

const batch: ImportBatch = {
  id: '0197a000-0000-7000-8000-000000000001',
  status: 'staged',
  createdAt: '2031-05-04T10:00:00.000Z',
  counts: { staged: 3, duplicates: 0, imported: 0 },
}
const older = { ...batch, createdAt: '2031-05-04T09:59:59.999Z' }
const arriving = { ...batch, status: 'parsing' } as const
const arrived = { kind: 'arrived', batchId: batch.id } as const

type When = { askedAt: number; now: number; isUnanswered?: boolean }
type Case = [string, ImportBatch | null, When, Pairing]

test.each<Case>([
  [
    'nothing received yet',
    null,
    { askedAt: 5000, now: 5000 },
    { kind: 'waiting', secondsLeft: 600 },
  ],
  [
    'less than a second left',
    null,
    { askedAt: 0, now: END - 1 },
    { kind: 'waiting', secondsLeft: 1 },
  ],
  [
    'a batch from before the code',
    older,
    { askedAt: 6000, now: END - 2000 },
    { kind: 'waiting', secondsLeft: 2 },
  ],
  ['notes arriving', arriving, { askedAt: 6000, now: 6000 }, { kind: 'arriving' }],
  ['notes received', batch, { askedAt: 6000, now: 6000 }, arrived],
  [
    'notes imported on another device',
    { ...batch, status: 'completed' },
    { askedAt: 6000, now: 6000 },
    arrived,
  ],
  [
    'a code that has expired since the last request',
    null,
    { askedAt: END - 1, now: END + 9 },
    { kind: 'waiting', secondsLeft: 0 },
  ],
  [
    'an expired code and an unanswered request',
    null,
    { askedAt: END - 1, now: END, isUnanswered: true },
    { kind: 'expired' },
  ],
  ['an expired code', older, { askedAt: END, now: END + 9 }, { kind: 'expired' }],
  [
    'an expired code and notes arriving',
    arriving,
    { askedAt: END, now: END + 9 },
    { kind: 'arriving' },
  ],
  ['an expired code and notes received', batch, { askedAt: END, now: END + 9 }, arrived],
])(
  'shows the state of pairing: %s',
  (_what, batch, { askedAt, isUnanswered = false, now }, pairing) => {
    expect(pairingOf({ code, latest: { batch, askedAt }, isUnanswered, now })).toEqual(pairing)
  },
)
