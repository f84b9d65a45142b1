/*
 * Checks how recipe changes made on two devices of one person meet on the server: when they are
 * refused, how they survive a restart, and when both devices create the same thing. The setup
 * saves a selection for the soup and waits until the tablet has it, so the tests start with that
 * record at revision 1. They take devices offline, write on them, and reconnect them in a chosen
 * order, because the order of arrival can decide which change is refused. Results are read from
 * the devices' own databases, so the tests first wait until changes have synced.
 */
import { writeStamp } from '@fendles/client/database/accountStamp'
import { thingRow } from '@fendles/client/database/testRows'
import { openRecipeStore } from '@fendles/client/recipes/openRecipeStore'
import { dismissRefusals } from '@fendles/client/upload/dismissRefusals'
import {
  finishSavedRecipeCook,
  undoSavedRecipeFinish,
} from '@fendles/client/writes/recipes/savedCooks'
import { writeRecipeAction } from '@fendles/client/writes/recipes/writeRecipeAction'
import { writeRecipeRecord } from '@fendles/client/writes/recipes/writeRecipeRecord'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { createRecipeReader, type RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { testChange, testSelection, testSession } from '@fendles/core/recipes/records/testRecords'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForSync } from './testSync'

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

const [soup, selectionId, grocery, leeks] = [newId(), newId(), newId(), newId()]

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  rows.insert(things, thingRow({ id: soup, name: 'Soup', kind: 'recipe' }))
  rows.insert(things, thingRow({ id: leeks, name: 'Leeks', attributes: { shop: 'Market' } }))
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
  await phone.db.writeTransaction((tx) => writeStamp(tx, anna.userId))
  phone.connect()
  tablet.connect()
  await phone.db.powersync.waitForFirstSync()
  // Expecting revision 0 means that the record doesn't exist yet. Saving it creates revision 1,
  // which later writes to the selection build on.
  await phone.write(writeRecipeRecord, batchScaleChange(1, 0))
  await expect.poll(() => batchScaleOn(tablet)).toBe(1)
})

afterEach(async () => {
  // The devices close before the server stops, so that none of them is still connected to it.
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
  vi.restoreAllMocks()
})

test('if a recipe was changed on another device, all changes made to it offline wait for review together', async () => {
  await phone.disconnect()
  const action = await phone.write(scaleSoupAndLeeks, 2)
  // This change creates a record of its own, so its expected revision of 0 is still right when it
  // is sent. It is refused just because the action before it was.
  const change = await phone.write(writeRecipeRecord, {
    recordId: newId(),
    op: 'upsert',
    payload: {
      recipeId: soup,
      expectedRevision: 0,
      content: testChange({ type: 'yield', value: 2 }),
    },
  })
  await tablet.write(writeRecipeRecord, batchScaleChange(4, 1))
  // The tablet's change must be on the server before the phone reconnects. Otherwise the phone's
  // action could arrive first, and the tablet's change would be the outdated one.
  await expect.poll(tablet.unsent).toEqual([])

  phone.connect()
  await waitForSync(server, phone, tablet)
  expect(await batchScaleOn(phone)).toBe(4)
  // The action contains three operations but is expected as a single refused row. The expected
  // order relies on the id of the earlier write sorting first.
  const refused = await phone.db.getAll(
    Sql`SELECT op_id, message FROM refused_writes ORDER BY op_id`,
  )
  expect(refused).toEqual([
    { op_id: action, message: 'This recipe changed. Open it again before saving.' },
    {
      op_id: change,
      message: 'An earlier recipe edit conflicted. Review these changes together.',
    },
  ])

  // Revision 2 is correct here, since the tablet's change raised it from 1. The write is still
  // rejected, until both refusals are dismissed. The same write then succeeds.
  const blocked = phone.write(writeRecipeRecord, batchScaleChange(5, 2))
  await expect(blocked).rejects.toThrow('Review the earlier recipe change')
  await phone.write(dismissRefusals, [action, change])
  await phone.write(writeRecipeRecord, batchScaleChange(5, 2))
  await expect.poll(() => batchScaleOn(tablet)).toBe(5)
  expect(await phone.db.getAll(Sql`SELECT * FROM client_state WHERE name GLOB 'recipe-*'`)).toEqual(
    [],
  )
})

test('a finished cooking session reaches the other device even if the server restarts, and so does undoing it', async () => {
  const cookId = newId()
  const payload = { recipeId: soup, expectedRevision: 0, content: testSession() }
  await phone.disconnect()
  await phone.write(writeRecipeRecord, { recordId: cookId, op: 'upsert', payload })
  const cook = { recipeId: soup, sessionId: cookId, note: null }
  // Saving the session created revision 1, and finishing it raises that to 2, which is what
  // undoing has to expect further down.
  const finish = { ...cook, sessionRevision: 1, occurredAt: isoNow() }
  await phone.write(finishSavedRecipeCook, finish)
  phone.connect()
  // The restart comes right after connecting, so it can interrupt the upload of the session and
  // its finish. The phone has to get both across anyway.
  await server.restart()
  await expect.poll(() => liveKinds(tablet)).toEqual(['cooking_session', 'occurrence', 'selection'])
  await tablet.write(undoSavedRecipeFinish, { ...cook, sessionRevision: 2 })
  // Undoing removes the live occurrence but keeps the session. The selection in both lists comes
  // from the setup.
  await expect.poll(() => liveKinds(phone)).toEqual(['cooking_session', 'selection'])
  await waitForSync(server, phone, tablet)
  expect(await phone.db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
})

test('restarting the server while it receives a change doesn’t cause a conflict', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The scale is one higher than the revision it replaces: the first round replaces revision 1
  // with scale 2, and the twelfth replaces revision 12 with scale 13. The server restarts after
  // rounds 3, 6, 9 and 12. A change that was stored but not confirmed may be sent again with a
  // revision that is outdated by then, and that must not count as a conflict.
  for (let revision = 1; revision <= 12; revision++) {
    await phone.write(writeRecipeRecord, batchScaleChange(revision + 1, revision))
    if (revision % 3 === 0) await server.restart()
  }
  await expect.poll(() => batchScaleOn(tablet)).toBe(13)
  await waitForSync(server, phone, tablet)
  expect(await phone.db.getAll(Sql`SELECT message FROM refused_writes`)).toEqual([])
})

test('two offline devices create the same first version for a recipe that has none yet', async () => {
  const [bread, note] = [newId(), newId()]
  const attributes = { ingredients: ['salt', 'flour'], servings: 2 }
  const rows = accountRows(server.context.db, anna.userId)
  rows.insert(things, thingRow({ id: bread, name: 'Bread', kind: 'recipe', attributes }))
  // Rows inserted directly into the server's database only reach devices with the next operation.
  await phone.write(writeRecipeRecord, batchScaleChange(2, 1))
  const readers = [phone, tablet].map((device) =>
    createRecipeReader(openRecipeStore({ phase: 'ready', ...device, userId: anna.userId })),
  )
  const [onPhone, onTablet] = readers as [RecipeReader, RecipeReader]
  // Both devices must have the bread before they go offline, or they would have nothing to create
  // a version from.
  for (const reader of readers) {
    await expect.poll(() => statusOf(reader, bread)).toBe('legacy')
  }
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await onTablet.prepareOlder(bread, note)
  await onPhone.prepareOlder(bread, note)
  // The id is read on the phone but expected on the tablet at the end. That works only if both
  // devices gave their first version the same id without contact.
  const { versions } = await onPhone.view(bread)
  const sourceRevisionId = versions[0]?.id ?? ''
  const title = { type: 'title', value: 'Rye' } as const
  const content = { kind: 'personal_change', sourceRevisionId, target: title } as const
  await phone.write(writeRecipeRecord, {
    recordId: newId(),
    op: 'upsert',
    payload: { recipeId: bread, expectedRevision: 0, content },
  })
  // The tablet sends its version first. The phone's identical version then arrives second,
  // followed by the new title, which refers to that version's id.
  tablet.connect()
  await expect.poll(tablet.unsent).toEqual([])
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  await waitForSync(server, phone, tablet)
  expect(await phone.db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
  expect(await onTablet.view(bread)).toMatchObject({
    status: 'ready',
    id: sourceRevisionId,
    recipe: { title: 'Rye', yield: 2, ingredients: [{ text: 'salt' }, { text: 'flour' }] },
    versions: [{ id: sourceRevisionId }],
  })
})

/**
 * Returns null if the view fails, for example while the recipe hasn't arrived, so that a poll can
 * simply try again.
 */
async function statusOf(reader: RecipeReader, recipeId: ThingId): Promise<string | null> {
  const loaded = await reader.view(recipeId).catch(() => null)
  return loaded?.status ?? null
}

/**
 * Builds a write to the one selection record that the tests share. The expected revision must be
 * the current one, and a successful write raises it by one.
 */
function batchScaleChange(batchScale: number, expectedRevision: number) {
  const payload = { recipeId: soup, expectedRevision, content: testSelection({ batchScale }) }
  return { recordId: selectionId, op: 'upsert', payload } as const
}

/** Scales the recipe, and changes the number of leeks on the shopping list to match. */
function scaleSoupAndLeeks(ctx: WriteContext, amount: number): Promise<string> {
  const stamp = () => ({ opId: ctx.newId(), op: 'upsert', clientUpdatedAt: ctx.now }) as const
  // Must equal the attributes that the setup gave the leeks, because they are also what the action
  // expects to find.
  const attributes = { shop: 'Market' }
  const contribution = { kind: 'grocery_contribution', taskId: leeks }
  const record = { entity: 'recipe_record' } as const
  // The three operations are passed as one action with one id. The selection is expected at
  // revision 1, so a change to it from another device gets the whole action refused, including the
  // new amount of leeks.
  return writeRecipeAction(ctx, {
    recipeId: soup,
    taskPreconditions: [{ id: leeks, expectedFields: { name: 'Leeks', attributes } }],
    operations: [
      {
        ...stamp(),
        ...record,
        entityId: selectionId,
        payload: batchScaleChange(amount, 1).payload,
      },
      {
        ...stamp(),
        ...record,
        entityId: grocery,
        payload: { recipeId: soup, expectedRevision: 0, content: contribution },
      },
      {
        ...stamp(),
        entity: 'entity',
        entityId: leeks,
        payload: { attributes: { ...attributes, recipeGroceryAmount: amount } },
      },
    ],
  })
}

async function batchScaleOn({ db }: TestDevice): Promise<unknown> {
  const sql = Sql`SELECT content ->> '$.batchScale' AS batchScale FROM recipe_records WHERE id = ?`
  return (await db.get<{ batchScale: number }>(sql, [selectionId]))?.batchScale
}

/**
 * Sorted by kind, so that tests can compare with a fixed list. Duplicates stay in, so a second
 * occurrence would show up.
 */
async function liveKinds({ db }: TestDevice): Promise<string[]> {
  const rows = await db.getAll<{ kind: string }>(
    Sql`SELECT content ->> '$.kind' AS kind FROM recipe_records WHERE deleted_at IS NULL ORDER BY 1`,
  )
  return rows.map(({ kind }) => kind)
}
