import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { shared_fendle_access, shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, GONE } from '../../database/testRows'
import { FendleRuleError } from './fendleRuleError'
import { fendleIdsInside, fileableFendle, liveInboxId } from './liveFendles'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const later = { created_at: '2026-03-01T10:00:00.000000Z' }
  await addRows(db, fendles, [
    fendleRow({ id: 'a-second-inbox', name: 'Inbox', ...later }),
    fendleRow({ id: 'inbox', name: ' inbox ' }),
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'a-inner-inbox', name: 'Inbox', parent_id: 'home' }),
    fendleRow({ id: 'garden', parent_id: 'home' }),
    fendleRow({ id: 'roses', parent_id: 'garden' }),
    fendleRow({ id: 'shed', parent_id: 'home', ...GONE }),
    fendleRow({ id: 'tools', parent_id: 'shed' }),
  ])
  const copy = (id: string) => ({ id, fendle_id: id, name: 'Trips', access_revision: 2 })
  await addRows(db, shared_fendle_copies, ['editable', 'read-only', 'ended'].map(copy))
  const access = (fendle_id: string, role: string, access_revision: number) => ({
    id: `${fendle_id} ${role}`,
    fendle_id,
    role,
    access_revision,
  })
  await addRows(db, shared_fendle_access, [
    access('editable', 'reader', 3),
    access('editable', 'editor', 2),
    access('read-only', 'reader', 2),
    access('read-only', 'editor', 1),
    access('ended', 'editor', 1),
  ])
})
afterAll(() => db.close())

test('notes can go on the person’s own fendles and on shared ones they may edit', async () => {
  const ids = [
    idFrom<FendleId>('home'),
    idFrom<FendleId>('shed'),
    idFrom<FendleId>('editable'),
    idFrom<FendleId>('ended'),
    idFrom<FendleId>('unknown'),
  ]
  const found = await Promise.all(ids.map((id) => fileableFendle(db, id)))
  expect(found.map((fendle) => fendle?.id)).toEqual([
    'home',
    undefined,
    'editable',
    undefined,
    undefined,
  ])
  const refusal = new FendleRuleError('You can only read Trips, so nothing can be added to it.')
  await expect(fileableFendle(db, idFrom('read-only'))).rejects.toEqual(refusal)
})

test('finds a fendle and all fendles nested in it, except deleted ones and those inside them', async () => {
  const inside = await fendleIdsInside(db, idFrom('home'))
  expect(inside.toSorted()).toEqual(['a-inner-inbox', 'garden', 'home', 'roses'])
})

test('the oldest top-level Inbox counts as the Inbox', async () => {
  expect(await liveInboxId(db)).toBe('inbox')
})
