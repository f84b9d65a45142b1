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
  ['a share and an edit of its note stay in order', op('item', note, { title: 'Soup' }), true],
  [
    'a share and a filing of its note stay in order',
    op('item_category', note, { categoryId: other }),
    true,
  ],
  [
    'a share and a recording of its note stay in order',
    op('recording', other, { itemId: note, recordedAt: '2026-03-01T10:00:00Z' }),
    true,
  ],
  ['a share and another note needn’t stay in order', op('item', other, { title: 'Tea' }), false],
  ['two shares needn’t stay in order', share, false],
])('%s', (_, change, inTurn) => {
  expect(shareCaptureOrder.mustFollow(change, share)).toBe(inTurn)
  expect(shareCaptureOrder.mustFollow(share, change)).toBe(inTurn)
})
