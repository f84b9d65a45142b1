import type { OutboxOp } from './operations'

export type FilingOperation = Extract<OutboxOp, { entity: 'item_category'; op: 'upsert' }>
type Correction = Extract<OutboxOp, { entity: 'correction' }>
export type MoveOperation = Correction & {
  payload: Extract<Correction['payload'], { field: 'categories' }>
}

export function putsNoteOnFendles(op: OutboxOp): op is FilingOperation | MoveOperation {
  return isFiling(op) || isMove(op)
}

export function isFiling(op: OutboxOp): op is FilingOperation {
  return op.entity === 'item_category' && op.op === 'upsert'
}

export function isMove(op: OutboxOp): op is MoveOperation {
  return op.entity === 'correction' && op.payload.field === 'categories'
}
