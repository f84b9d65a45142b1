import type { OutboxOp } from './operations'

export type Filing = Extract<OutboxOp, { entity: 'item_category'; op: 'upsert' }>
type Correction = Extract<OutboxOp, { entity: 'correction' }>
export type Move = Correction & {
  payload: Extract<Correction['payload'], { field: 'categories' }>
}

export function putsNoteOnFendles(op: OutboxOp): op is Filing | Move {
  return isFiling(op) || isMove(op)
}

export function isFiling(op: OutboxOp): op is Filing {
  return op.entity === 'item_category' && op.op === 'upsert'
}

export function isMove(op: OutboxOp): op is Move {
  return op.entity === 'correction' && op.payload.field === 'categories'
}
