import type { AccountId } from '@fendles/core/ids/recordId'
import { requireLibraryAccount } from '../database/accountStamp'
import { writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { BULK_WRITE_FLAG } from '../schema/statements'

// Names of library facts that are reserved for the `client` package.
const RESERVED_NAMES = ['account', 'schema', BULK_WRITE_FLAG]
const RESERVED_PREFIXES = [
  'recipe-',
  'recipe_',
  'note-checklist-',
  'fendles-',
  'fendle-',
  'task-action',
  'task_order_clock:',
  'note-text-',
  'note-task-',
  'note-edit-',
  'pending-upload:',
  'uploaded-file:',
  'recording-draft:',
  'capture-',
  'share-end-seen:',
  'home-',
  'carried-from:',
  'dropped-checklist-task:',
  'note-open:',
  'phone-new-note:',
  'share-taken-in:',
  'delete-there-pending:',
  'unsent-thing-delete:',
  'unfinished-edit:',
]

export type ChangeableLibrary = { db: LibraryDatabase; userId: AccountId | null }

type LibraryFactChanges = LibraryTransaction & {
  /** Null removes the fact. */
  set(name: string, value: string | null): Promise<void>
}

/** Makes all changes in one transaction. Fails if the library belongs to another account. */
export function changeLibraryFacts<Result>(
  { db, userId }: ChangeableLibrary,
  change: (facts: LibraryFactChanges) => Promise<Result>,
): Promise<Result> {
  return db.writeTransaction(async (tx) => {
    await requireLibraryAccount(tx, userId)
    return change({
      ...tx,
      async set(name, value) {
        requireUnreserved(name)
        await writeLibraryFact(tx, name, value)
      },
    })
  })
}

function requireUnreserved(name: string): void {
  const hasReservedPrefix = RESERVED_PREFIXES.some((prefix) => name.startsWith(prefix))
  if (!hasReservedPrefix && !RESERVED_NAMES.includes(name)) return
  throw new Error(
    `"${name}" is a name the client keeps for itself, so a device fact cannot use it.`,
  )
}
