import type { LibraryTransaction } from '../database/port'
import { OPS_TABLE } from '../schema/syncStatements'

/** Takes back an operation that has not been sent yet, as if it had never been queued. */
export async function withdrawOp(tx: LibraryTransaction, opId: string): Promise<void> {
  await tx.execute('DELETE FROM bulk_ops WHERE op_id = ?', [opId])
  await tx.execute('DELETE FROM upload_attempts WHERE op_id = ?', [opId])
  const isOp = `json_extract(data, '$.type') = '${OPS_TABLE}'`
  const entry = await tx.get<{ id: number; tx_id: number }>(
    `SELECT id, tx_id FROM ps_crud WHERE ${isOp} AND json_extract(data, '$.id') = ?`,
    [opId],
  )
  if (!entry) return
  await tx.execute('DELETE FROM ps_crud WHERE id = ?', [entry.id])
  // Marks of changed rows leave with the last operation of their write.
  await tx.execute(
    `DELETE FROM ps_crud WHERE tx_id = ?1
      AND NOT EXISTS (SELECT 1 FROM ps_crud WHERE tx_id = ?1 AND ${isOp})`,
    [entry.tx_id],
  )
}
