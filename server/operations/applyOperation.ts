import type { OutboxOp } from '@fendles/core/wire/operations'
import type { OperationContext, Outcome } from './outcome'

export function applyOperation(_context: OperationContext, op: OutboxOp): Outcome {
  throw new Error(`No handler for ${op.entity} yet.`)
}
