import { noteFilings } from '@fendles/core/schema/fendleTables'
import { share_people, shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, filingRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { lostNotesRead, notesByMemberRead } from './notesOnFendle'
import { ownNotesOnSharedFendleRead } from './sharedFendles'
import { addSharedNote, addTestShares, fendle, MARTA, note, TOM } from './testShares'

test('leaves out members’ notes on nested fendles that they keep', async () => {
  const db = await openTestLibrary()
  // "trips" is shared with Tom, and "alps" inside it with Marta.
  await addTestShares(db)
  await addRows(db, share_people, [
    { id: 'alps/marta', fendle_id: fendle('alps'), user_id: MARTA, role: 'editor' },
  ])
  await addSharedNote(db, 'glacier', { owner: MARTA, grants: ['of-alps'], on: ['alps'] })

  expect(await readOnce(db, notesByMemberRead(fendle('trips')))).toEqual([
    { userId: TOM, notes: 1 },
  ])
  const lost = (people: (typeof TOM)[], onlyHere = false) =>
    readOnce(db, lostNotesRead({ fendleId: fendle('trips'), onlyHere }, people))
  expect(await lost([TOM])).toEqual([{ notes: 3, added: 1 }])
  expect(await lost([TOM], true)).toEqual([{ notes: 1, added: 1 }])
  expect(await lost([MARTA])).toEqual([{ notes: 1, added: 0 }])
  await db.close()
})

test('leaves out the person’s own notes on nested fendles that they keep', async () => {
  const db = await openTestLibrary()
  await addTestShares(db)
  await addRows(db, noteFilings, [filingRow(note('tickets'), fendle('roses'))])
  const count = () => readOnce(db, ownNotesOnSharedFendleRead(fendle('garden')))
  expect(await count()).toEqual([{ count: 2 }])
  await addRows(db, shared_fendle_copies, [
    { id: 'roses itself', share_id: 'of-roses', fendle_id: fendle('roses'), owner_id: MARTA },
  ])
  expect(await count()).toEqual([{ count: 1 }])
  await db.close()
})
