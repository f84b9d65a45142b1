import { writeStamp } from '@fendles/client/database/accountStamp'
import { thingRow } from '@fendles/client/database/testRows'
import { dismissNotTaken } from '@fendles/client/upload/dismissNotTaken'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { readRecipeRecordState } from '@fendles/client/writes/recipes/recipeRecordState'
import {
  finishSavedRecipeCook,
  undoSavedRecipeFinish,
} from '@fendles/client/writes/recipes/savedCooks'
import { writeRecipeAction } from '@fendles/client/writes/recipes/writeRecipeAction'
import { writeRecipeRecord } from '@fendles/client/writes/recipes/writeRecipeRecord'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountRows } from './storage/accountRows'
import { isSame, openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

const [soup, servings, grocery, leeks] = [newId(), newId(), newId(), newId()]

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
  await phone.write(writeRecipeRecord, servingsOf(1, 0))
  await expect.poll(() => portionOn(tablet)).toBe(1)
})

afterEach(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
  vi.restoreAllMocks()
})

test('changes over a recipe that changed elsewhere wait together for the person', async () => {
  await phone.disconnect()
  const action = await phone.write(buyLeeks, 2)
  const change = await phone.write(writeRecipeRecord, {
    recordId: newId(),
    op: 'upsert',
    payload: { recipeId: soup, expectedRevision: 0, content: { kind: 'personal_change' } },
  })
  await tablet.write(writeRecipeRecord, servingsOf(4, 1))
  await expect.poll(tablet.unsent).toEqual([])

  phone.connect()
  await expect.poll(() => isSame(phone, tablet)).toBe(true)
  expect(await portionOn(phone)).toBe(4)
  const state = await readRecipeRecordState(phone.db, anna.userId, soup)
  expect(state).toMatchObject({
    records: [],
    groupConflicts: [
      { opId: action, message: 'This recipe changed. Open it again before saving.' },
    ],
    conflicts: [
      {
        opId: change,
        message: 'An earlier recipe edit conflicted. Review these changes together.',
      },
    ],
    heldActions: [],
  })

  const again = phone.write(writeRecipeRecord, servingsOf(5, 2))
  await expect(again).rejects.toThrow('Review the earlier recipe change')
  await phone.write(dismissNotTaken, [action, change])
  await phone.write(writeRecipeRecord, servingsOf(5, 2))
  await expect.poll(() => portionOn(tablet)).toBe(5)
  expect(await phone.db.getAll("SELECT * FROM client_state WHERE name GLOB 'recipe-*'")).toEqual([])
})

test('a cook is finished and undone on every device, whatever the network does', async () => {
  const [cook, made] = [newId(), newId()]
  const content = {
    kind: 'cooking_session',
    sourceRevisionId: newId(),
    personalChanges: [],
    sessionChanges: [],
    cookingServings: null,
    batchScale: 1,
    finishedAt: null,
  }
  const payload = { recipeId: soup, expectedRevision: 0, content }
  await phone.disconnect()
  await phone.write(writeRecipeRecord, { recordId: cook, op: 'upsert', payload })
  const seen = { recipeId: soup, sessionId: cook, occurrenceId: made }
  const finish = { ...seen, sessionRevision: 1, occurredAt: isoNow(), note: null }
  await phone.write(finishSavedRecipeCook, finish)
  phone.connect()
  await server.restart()
  await expect.poll(() => liveKinds(tablet)).toEqual(['cooking_session', 'occurrence', 'selection'])
  await tablet.write(undoSavedRecipeFinish, { ...seen, sessionRevision: 2, occurrenceRevision: 1 })
  await expect.poll(() => liveKinds(phone)).toEqual(['cooking_session', 'selection'])
  await expect.poll(() => isSame(phone, tablet)).toBe(true)
  expect(await phone.db.getAll('SELECT * FROM refused_writes')).toEqual([])
})

test('no change is taken for a conflict because the server went down over it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  for (let revision = 1; revision <= 12; revision++) {
    await phone.write(writeRecipeRecord, servingsOf(revision + 1, revision))
    if (revision % 3 === 0) await server.restart()
  }
  await expect.poll(() => portionOn(tablet)).toBe(13)
  await expect.poll(() => isSame(phone, tablet)).toBe(true)
  expect(await phone.db.getAll('SELECT message FROM refused_writes')).toEqual([])
})

test('a copy of an older recipe reaches every device with its first version', async () => {
  const [copy, note, version] = [newId(), newId(), newId()]
  await phone.write(makeNote, { id: note, content: 'Soup' })
  const legacyCopy = { noteId: note, originalRecipeId: soup, name: 'Soup', attributes: {} }
  const content = { kind: 'legacy_revision', title: 'Soup' }
  const stamp = () => ({ opId: newId(), op: 'upsert', clientUpdatedAt: isoNow() }) as const
  await phone.write(writeRecipeAction, {
    recipeId: copy,
    legacyCopy,
    taskPreconditions: [],
    operations: [
      { ...stamp(), entity: 'entity', entityId: copy, payload: { name: 'Soup (my copy)' } },
      { ...stamp(), entity: 'item_entity', entityId: note, payload: { entityId: copy } },
      {
        ...stamp(),
        entity: 'recipe_record',
        entityId: version,
        payload: { recipeId: copy, expectedRevision: 0, content },
      },
    ],
  })
  await expect.poll(() => liveKinds(tablet)).toEqual(['legacy_revision', 'selection'])
  await expect.poll(() => isSame(phone, tablet)).toBe(true)
  const made = await tablet.db.get('SELECT name, kind FROM entities WHERE id = ?', [copy])
  expect(made).toEqual({ name: 'Soup (my copy)', kind: 'recipe' })
})

function servingsOf(portion: number, expectedRevision: number) {
  const payload = { recipeId: soup, expectedRevision, content: { kind: 'selection', portion } }
  return { recordId: servings, op: 'upsert', payload } as const
}

/** Changes the servings, and with them how many leeks to buy. */
function buyLeeks(ctx: WriteContext, amount: number): Promise<string> {
  const stamp = () => ({ opId: ctx.newId(), op: 'upsert', clientUpdatedAt: ctx.now }) as const
  const attributes = { shop: 'Market' }
  const contribution = { kind: 'grocery_contribution', taskId: leeks }
  const record = { entity: 'recipe_record' } as const
  return writeRecipeAction(ctx, {
    recipeId: soup,
    taskPreconditions: [{ id: leeks, expectedFields: { name: 'Leeks', attributes } }],
    operations: [
      { ...stamp(), ...record, entityId: servings, payload: servingsOf(amount, 1).payload },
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

async function portionOn({ db }: TestDevice): Promise<unknown> {
  const sql = "SELECT content ->> '$.portion' AS portion FROM recipe_records WHERE id = ?"
  return (await db.get<{ portion: number }>(sql, [servings]))?.portion
}

async function liveKinds({ db }: TestDevice): Promise<string[]> {
  const rows = await db.getAll<{ kind: string }>(
    "SELECT content ->> '$.kind' AS kind FROM recipe_records WHERE deleted_at IS NULL ORDER BY 1",
  )
  return rows.map(({ kind }) => kind)
}
