import { attachments } from '@fendles/core/schema/noteTables'
import { stored_files } from '../files/storedFiles'
import { APPLIED, type OperationContext, type OpOf, type Outcome } from './outcome'

/**
 * The stored data of a deleted file is kept for as long as the file can be restored. If one device deletes a file and
 * another restores it, the operation that arrives last wins.
 */
export function applyFile(
  { rows, madeAt }: OperationContext,
  { entityId, op }: OpOf<'attachment'>,
): Outcome {
  const isDeleted = op === 'delete'
  const exists = rows.update(attachments, entityId, { deleted_at: isDeleted ? madeAt : null })
  // A file without a row in `attachments` hasn't been uploaded yet, so stop waiting for its upload.
  if (isDeleted && !exists) rows.remove(stored_files, entityId)
  return APPLIED
}
