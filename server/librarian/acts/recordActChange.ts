import { newId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { ChangeContext } from '../../operations/outcome'
import { librarian_changes } from '../../storage/serverTables'

export type ActContext = ChangeContext & { actId: string }

export type StoredChange = StoredRow<typeof librarian_changes>

type Change = {
  kind: string
  subject: string
  before: object | null
  after: object | null
}

/** Stores what is needed to undo a change, in the same transaction as the change. */
export function recordActChange(
  { rows, actId }: ActContext,
  { kind, subject, before, after }: Change,
): void {
  const row = { id: newId(), act_id: actId, kind, subject_id: subject, before, after }
  rows.insert(librarian_changes, row)
}
