import { attachments } from '@fendles/core/schema/noteTables'
import { stored_files } from '../files/storedFiles'
import { APPLIED, type OperationContext, type OpOf, type Outcome } from './outcome'

/**
 * The stored bytes stay, so that a deleted file can come back. If one device deletes it while another
 * brings it back, the one that arrives last counts, and nothing is lost either way.
 */
export function applyFile(
  { rows, madeAt }: OperationContext,
  { entityId, op }: OpOf<'attachment'>,
): Outcome {
  const isDeleted = op === 'delete'
  const isHere = rows.update(attachments, entityId, { deleted_at: isDeleted ? madeAt : null })
  // One that was cut off on its way would be waited for.
  if (isDeleted && !isHere) rows.remove(stored_files, entityId)
  return APPLIED
}
