import { requireLibraryAccount } from '../database/libraryAccount'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from '../database/port'
import { BULK_WRITE_FLAG } from '../schema/statements'

const NAMES_A_READ = 400

// The client keeps its own facts in the same table, under these names.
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
  'pending-upload:',
  'uploaded-file:',
  'recording-draft:',
  'capture-',
  'shared-access-seen:',
  'original-attempt:',
  'home-',
  'carried-from:',
  'dropped-checklist-task:',
  'note-open:',
  'new-note-draft:',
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

export async function readDeviceState(db: LibraryReader, name: string): Promise<string | null> {
  const sql = 'SELECT value FROM client_state WHERE name = ?'
  return (await db.get<{ value: string | null }>(sql, [name]))?.value ?? null
}

/** Names without a row are missing from the map. */
export async function readDeviceStates(
  db: LibraryReader,
  names: string[],
): Promise<Map<string, string>> {
  const states = new Map<string, string>()
  for (let start = 0; start < names.length; start += NAMES_A_READ) {
    const slice = names.slice(start, start + NAMES_A_READ)
    const marks = slice.map(() => '?').join(', ')
    const sql = `SELECT name, value FROM client_state WHERE name IN (${marks})`
    for (const { name, value } of await db.getAll<State>(sql, slice)) states.set(name, value)
  }
  return states
}

export async function readDeviceStatesWithPrefix(
  db: LibraryReader,
  prefix: string,
): Promise<Map<string, string>> {
  // LIKE would take "_" and "%" in a prefix for wildcards. SQLite counts characters, not UTF-16.
  const sql = 'SELECT name, value FROM client_state WHERE substr(name, 1, ?) = ?'
  const rows = await db.getAll<State>(sql, [[...prefix].length, prefix])
  return new Map(rows.map(({ name, value }) => [name, value]))
}

type State = { name: string; value: string }

export type DeviceStateChange = LibraryTransaction & {
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}

/** Changes device facts, all or none. With a user id, only in that account's library. */
export function changeDeviceState<Result>(
  db: LibraryDatabase,
  userId: string | null,
  change: (state: DeviceStateChange) => Promise<Result>,
): Promise<Result> {
  return db.writeTransaction(async (tx) => {
    if (userId !== null) await requireLibraryAccount(tx, userId)
    return change({
      ...tx,
      async set(name, value) {
        assertDeviceStateName(name)
        const sql = 'INSERT OR REPLACE INTO client_state (name, value) VALUES (?, ?)'
        await tx.execute(sql, [name, value])
      },
      async remove(name) {
        assertDeviceStateName(name)
        await tx.execute('DELETE FROM client_state WHERE name = ?', [name])
      },
    })
  })
}

export function writeDeviceState(
  db: LibraryDatabase,
  userId: string | null,
  name: string,
  value: string,
): Promise<void> {
  return changeDeviceState(db, userId, (state) => state.set(name, value))
}

export function removeDeviceState(
  db: LibraryDatabase,
  userId: string | null,
  name: string,
): Promise<void> {
  return changeDeviceState(db, userId, (state) => state.remove(name))
}
