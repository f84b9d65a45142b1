import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { parseWireOp } from '../writes/operations'
import { shareCaptureOrder } from './shareCaptureOrder'

const [note, other] = [newId(), newId()]

const op = (entity: string, entityId: string, payload: object) =>
  parseWireOp({
    entity,
    entityId,
    payload,
    op: 'upsert',
    opId: newId(),
    clientUpdatedAt: '2026-03-01T10:00:00Z',
  })

const share = op('share_capture', note, { shareKey: newId(), sharedText: 'Soup', revision: 1 })

test.each([
  ['stays in order with an edit of its note', op('item', note, { title: 'Soup' }), true],
  [
    'stays in order with a filing of its note',
    op('item_category', note, { categoryId: other }),
    true,
  ],
  [
    'stays in order with a recording of its note',
    op('recording', other, { itemId: note, recordedAt: '2026-03-01T10:00:00Z' }),
    true,
  ],
  ['needn’t stay in order with another note', op('item', other, { title: 'Tea' }), false],
  ['needn’t stay in order with other content from there', share, false],
])('content from the share sheet %s', (_, change, inTurn) => {
  expect(shareCaptureOrder.mustFollow(change, share)).toBe(inTurn)
  expect(shareCaptureOrder.mustFollow(share, change)).toBe(inTurn)
})
