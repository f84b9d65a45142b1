import type { AccountId } from '@fendles/core/ids/recordId'
import { requireLibraryAccount } from '../database/accountStamp'
import { removeClientState, writeClientState } from '../database/clientState'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { BULK_WRITE_FLAG } from '../schema/statements'

// Names in `client_state` that are reserved for the `client` package.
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

export class DeviceStateNameError extends Error {
  override name = 'DeviceStateNameError'

  constructor(name: string) {
    super(`"${name}" is a name the client keeps for itself, so a device fact cannot use it.`)
  }
}

export function assertDeviceStateName(name: string): void {
  const isReserved =
    RESERVED_NAMES.includes(name) || RESERVED_PREFIXES.some((prefix) => name.startsWith(prefix))
  if (isReserved) throw new DeviceStateNameError(name)
}

export type DeviceStateChange = LibraryTransaction & {
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}

/** With a `userId`, fails if the library belongs to another account. */
export function changeDeviceState<Result>(
  db: LibraryDatabase,
  userId: AccountId | null,
  change: (state: DeviceStateChange) => Promise<Result>,
): Promise<Result> {
  return db.writeTransaction(async (tx) => {
    if (userId !== null) await requireLibraryAccount(tx, userId)
    return change({
      ...tx,
      async set(name, value) {
        assertDeviceStateName(name)
        await writeClientState(tx, name, value)
      },
      async remove(name) {
        assertDeviceStateName(name)
        await removeClientState(tx, name)
      },
    })
  })
}

export function writeDeviceState(
  db: LibraryDatabase,
  userId: AccountId | null,
  name: string,
  value: string,
): Promise<void> {
  return changeDeviceState(db, userId, (state) => state.set(name, value))
}

export function removeDeviceState(
  db: LibraryDatabase,
  userId: AccountId | null,
  name: string,
): Promise<void> {
  return changeDeviceState(db, userId, (state) => state.remove(name))
}
