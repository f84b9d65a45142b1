import { accountLayoutProblem } from '@fendles/core/layouts/accountLayoutProblem'
import { account_layouts, smart_fendles } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { ACCOUNT_LAYOUT_REFUSED_CODE, NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'

// Layouts and smart fendles, which are saved filters, are stored as a whole. If two devices change the same one, the
// later change wins and the other is lost, because a mixture would be something that nobody made. The same applies if
// one device deletes a smart fendle and another changes it.

export function applyAccountLayout(
  { rows, now, madeAt }: OperationContext,
  op: OpOf<'account_layout'>,
): Outcome {
  if (op.entityId !== rows.account) {
    throw new Refusal(NOT_ALLOWED_CODE, 'This layout belongs to another account.')
  }
  const { name, value } = op.payload
  const problem = accountLayoutProblem(value)
  if (problem !== null) throw new Refusal(ACCOUNT_LAYOUT_REFUSED_CODE, problem)
  const id = pairId(rows.account, name)
  const stored = rows.find(account_layouts, id)
  if (isLater(stored, madeAt)) return STALE
  rows.save(account_layouts, {
    id,
    user_id: rows.account,
    name,
    value,
    client_updated_at: madeAt,
    created_at: stored?.created_at ?? madeAt,
    updated_at: now,
  })
  return APPLIED
}

export function applySmartFendle(
  { rows, now, madeAt }: OperationContext,
  op: OpOf<'smart_fendle'>,
): Outcome {
  const { entityId: id } = op
  const stored = rows.find(smart_fendles, id)
  if (isLater(stored, madeAt)) return STALE
  const times = { client_updated_at: madeAt, updated_at: now }
  if (op.op === 'delete') {
    rows.update(smart_fendles, id, { deleted_at: madeAt, ...times })
    return APPLIED
  }
  const user_id = rows.account
  const created_at = stored?.created_at ?? madeAt
  rows.save(smart_fendles, { ...op.payload, id, user_id, created_at, ...times, deleted_at: null })
  return APPLIED
}

function isLater(stored: { client_updated_at: string | null } | undefined, madeAt: string) {
  return (stored?.client_updated_at ?? '') > madeAt
}
