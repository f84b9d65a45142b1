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
  ['an edit of its note', op('item', note, { title: 'Soup' }), true],
  ['a filing of its note', op('item_category', note, { categoryId: other }), true],
  [
    'a recording of its note',
    op('recording', other, { itemId: note, recordedAt: '2026-03-01T10:00:00Z' }),
    true,
  ],
  ['another note', op('item', other, { title: 'Tea' }), false],
  ['a later share', share, false],
])('a share and %s must stay in order: $2', (_, change, inTurn) => {
  expect(shareCaptureOrder.mustFollow(change, share)).toBe(inTurn)
  expect(shareCaptureOrder.mustFollow(share, change)).toBe(inTurn)
})
