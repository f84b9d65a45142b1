import { type AccountId, type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import {
  share_people,
  shared_fendle_access,
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_access,
  shared_note_copies,
} from '@fendles/core/schema/sharingTables'
import type { LibraryDatabase } from '../../database/port'
import { TEST_USER } from '../../database/testLibrary'
import { addRows, fendleRow, filingRow, noteRow, rowTimes } from '../../database/testRows'

/** Creates a valid id that `nameOf` can turn back into a name. */
function idOf(name: string): string {
  const digits = Buffer.from(name).toString('hex').padEnd(32, '0')
  return digits.replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

export function nameOf(id: string): string {
  return Buffer.from(id.replaceAll('-', ''), 'hex').toString().replaceAll('\0', '')
}

export const note = (name: string) => idFrom<NoteId>(idOf(name))
export const fendle = (name: string) => idFrom<FendleId>(idOf(name))
export const MARTA = idFrom<AccountId>(idOf('marta'))
export const TOM = idFrom<AccountId>(idOf('tom'))

/**
 * Adds a note that `owner` shares with the test user. `grants` are the ids of the shares that give
 * access to the note, `on` the names of the fendles it is on.
 */
export async function addSharedNote(
  db: LibraryDatabase,
  name: string,
  {
    owner = MARTA,
    role = 'editor',
    revision = 1,
    grants = ['of-note'],
    on = [],
  }: { owner?: string; role?: string; revision?: number; grants?: string[]; on?: string[] } = {},
): Promise<void> {
  const id = note(name)
  const access = { id, note_id: id, user_id: TEST_USER, owner_id: owner, role, grant_ids: grants }
  await addRows(db, shared_note_access, [{ ...access, access_revision: revision }])
  const copy = { id, owner_id: owner, title: name, content: name, access_revision: revision }
  await addRows(db, shared_note_copies, [{ ...copy, ...rowTimes }])
  const links = on.map(fendle).map((fendle_id) => ({
    id: pairId(id, fendle_id),
    item_id: id,
    fendle_id,
    owner_id: owner,
  }))
  await addRows(db, shared_fendle_links, links)
}

/**
 * Elias, the test user, has the fendles "diary" and "trips", which contains "alps". He shares "trips" with Tom, who has
 * added a note to it. Marta shares a letter with Elias. She shares the fendle "garden", which contains "roses", with
 * Elias and Tom.
 */
export async function addTestShares(db: LibraryDatabase): Promise<void> {
  await addRows(db, fendles, [
    fendleRow({ id: fendle('trips'), name: 'trips' }),
    fendleRow({ id: fendle('alps'), parent_id: fendle('trips') }),
    fendleRow({ id: fendle('diary') }),
  ])
  const copy = { share_id: 'of-garden', owner_id: MARTA, access_revision: 1 }
  await addRows(db, shared_fendle_copies, [
    { id: 'garden', fendle_id: fendle('garden'), name: 'Garden', ...copy },
    {
      id: 'roses',
      fendle_id: fendle('roses'),
      name: 'Roses',
      parent_id: fendle('garden'),
      ...copy,
    },
  ])
  await addRows(
    db,
    shared_fendle_access,
    ['garden', 'roses']
      .map(fendle)
      .map((id) => ({ id, fendle_id: id, role: 'editor', access_revision: 1 })),
  )
  await addRows(db, notes, [noteRow({ id: note('tickets') }), noteRow({ id: note('seeds') })])
  await addRows(db, noteFilings, [
    filingRow(note('tickets'), fendle('alps')),
    filingRow(note('seeds'), fendle('garden')),
  ])
  await addSharedNote(db, 'peas', { grants: ['of-garden'], on: ['garden'] })
  await addSharedNote(db, 'thorns', { grants: ['of-garden'], on: ['roses'] })
  await addSharedNote(db, 'letter', { role: 'reader' })
  await addSharedNote(db, 'hut', { owner: TOM, grants: ['of-trips'], on: ['trips'] })
  const person = (target: string, user_id: string, name: string, role: string) => ({
    id: `${target}/${user_id}`,
    user_id,
    name,
    role,
    ...(target === 'letter' ? { note_id: note(target) } : { fendle_id: fendle(target) }),
  })
  await addRows(db, share_people, [
    person('garden', MARTA, 'Marta Weiss', 'owner'),
    person('garden', TEST_USER, 'Elias', 'editor'),
    person('garden', TOM, 'Tom', 'reader'),
    person('trips', TEST_USER, 'Elias', 'owner'),
    person('trips', TOM, 'Tom', 'editor'),
    person('letter', MARTA, 'Marta Weiss', 'owner'),
    person('letter', TEST_USER, 'Elias', 'reader'),
  ])
}
