/*
 * Tests the recipe reader on two devices that change the same soup without seeing each other's
 * changes. The setup puts a version and a selection directly into the server's database, syncs
 * both devices, and leaves the phone offline and the tablet connected. Tests then make changes on
 * both and call syncDevices, which lets the tablet's changes arrive before the phone's. Most
 * expectations depend on that order: they check which changes merge, which one wins, and which one
 * has to wait for review.
 */
import { writeStamp } from '@fendles/client/database/accountStamp'
import type { SqlRow } from '@fendles/client/database/port'
import { thingRow } from '@fendles/client/database/testRows'
import { openRecipeStore } from '@fendles/client/recipes/openRecipeStore'
import { dismissRefusals } from '@fendles/client/upload/dismissRefusals'
import { markRecipesMade } from '@fendles/client/writes/things/recipesMade'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { createRecipeReader, type RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import {
  testChange,
  testIngredient,
  testSelection,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { matchContextOf } from '@fendles/core/recipes/service/matchContext'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { FoodMatches } from '@fendles/core/wire/recipes'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeRecipeRecord } from './recipes/recipeRecords'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForSync } from './testSync'

const [soup, versionId, selectionId] = [newId(), newId(), newId()]
const leeks = testIngredient('leeks', 'leeks')
const version = testVersion({
  ingredients: [leeks],
  steps: [testStep('boil', 'Boil.')],
})
/**
 * Servings of 4 go with the base recipe here, so the tests below use a scale of servings divided
 * by 4.
 */
const selection = testSelection({ sourceRevisionId: versionId, cookingServings: 4 })

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  // The rows are inserted before the devices open, so the first sync already brings them the
  // recipe.
  rows.insert(things, thingRow({ id: soup, name: 'Soup', kind: 'recipe' }))
  for (const [id, content] of [
    [versionId, version],
    [selectionId, selection],
  ] as const) {
    const times = { created_at: '2026-03-01T10:00:00Z', updated_at: '2026-03-01T10:00:00Z' }
    rows.insert(recipe_records, {
      id,
      user_id: anna.userId,
      recipe_id: soup,
      revision: 1,
      content,
      ...times,
    })
  }
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
  for (const device of [phone, tablet]) {
    await device.db.writeTransaction((tx) => writeStamp(tx, anna.userId))
    device.connect()
    await device.db.powersync.waitForFirstSync()
  }
  // The tablet must be able to show the recipe before a test uses it. The phone has finished its
  // first sync by now, so it can go offline with a full copy.
  await expect.poll(async () => (await shownOn(tablet)).status).toBe('ready')
  await phone.disconnect()
})

afterEach(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const storeOf = (device: TestDevice) =>
  openRecipeStore({ phase: 'ready', ...device, userId: anna.userId })
/**
 * Creates a new reader for each call, so a result can't depend on what an earlier reader
 * remembered.
 */
const readerOf = (device: TestDevice) => createRecipeReader(storeOf(device))
const shownOn = (device: TestDevice) => readerOf(device).view(soup)
const refusedOn = ({ db }: TestDevice) => db.getAll(Sql`SELECT op_id FROM refused_writes`)

/**
 * Both devices correct the line with the id "leeks", but each correction is a new record with
 * revision 0. Two corrections therefore never clash by revision, and a conflict has to be noticed
 * from the line they change.
 */
function correct(device: TestDevice, text: string) {
  const target = { type: 'ingredient', id: 'leeks', value: testIngredient('leeks', text) } as const
  const content = testChange(target, versionId)
  const changes = [{ id: newId(), op: 'upsert' as const, expectedRevision: 0, content }]
  return readerOf(device).commitDraft(soup, { sourceRevisionId: versionId, changes })
}

/**
 * The tablet has to be connected already, or its queue would never become empty. Waiting for that
 * before the phone connects makes the phone's changes arrive last.
 */
async function syncDevices() {
  await expect.poll(tablet.unsent).toEqual([])
  phone.connect()
  await waitForSync(server, phone, tablet)
}

test('cooking can start on one device while the servings are changed on another', async () => {
  const current = { base: version, personalChanges: [], selection }
  const sessionId = newId()
  await readerOf(phone).updateSelection(soup, {
    ...current,
    selection: { ...selection, cookingServings: 8, batchScale: 2 },
    expectedSelection: { id: selectionId, revision: 1 },
  })
  // The phone is offline, so the tablet starts cooking with the old servings. That must not undo
  // the phone's choice, which arrives later.
  await readerOf(tablet).startCook(soup, sessionId)
  await readerOf(tablet).beginCookAnew(soup, sessionId)
  await syncDevices()
  expect([await refusedOn(phone), await refusedOn(tablet)]).toEqual([[], []])
  expect(await shownOn(tablet)).toMatchObject({ selection: { batchScale: 2 } })
})

test('a correction also reaches a cooking session started offline, and cooking on both devices counts twice', async () => {
  const current = { base: version, personalChanges: [], selection }
  const sessionId = newId()
  const made = { occurredAt: '2026-03-01T12:00:00.000Z', note: null }
  await readerOf(phone).startCook(soup, sessionId)
  await readerOf(phone).beginCookAnew(soup, sessionId)
  // Each device uses its own occurrence id, so these are two cookings, although they have the same
  // time.
  await readerOf(phone).recordCook(soup, { ...current, ...made, occurrenceId: newId() })
  await readerOf(tablet).recordCook(soup, { ...current, ...made, occurrenceId: newId() })
  await correct(tablet, 'garlic')
  await syncDevices()
  expect(await refusedOn(phone)).toEqual([])
  // The session was started from the uncorrected recipe on the phone, and the correction was made
  // on the tablet. The session has to show it anyway.
  const cook = await readerOf(phone).viewCook(soup, sessionId)
  expect(cook).toMatchObject({ recipe: { ingredients: [{ text: 'garlic' }] } })
  expect(cook.context.attributes).toEqual({})
  const recipe = await tablet.db.get<SqlRow>(Sql`SELECT * FROM entities WHERE id = ?`, [soup])
  // The row holds its attributes as JSON text, so they are compared as a string. The time was
  // passed with three decimals and is stored with six.
  expect(recipe).toMatchObject({
    state: 'made',
    state_at: '2026-03-01T12:00:00.000000Z',
    attributes: '{"madeCount":2}',
  })
})

test('finishing one cooking session on two devices counts once, and undoing that on both subtracts only one', async () => {
  const sessionId = newId()
  // The soup was already made once before this session.
  await phone.write(markRecipesMade, [soup])
  await readerOf(phone).startCook(soup, sessionId)
  // Syncs first, so that both devices start from the same session, then makes the same change on
  // both while they are offline. Afterwards the tablet sends its change first, and the phone sends
  // the repeated one.
  const madeAfter = async (change: (reader: RecipeReader) => Promise<unknown>) => {
    await syncDevices()
    await Promise.all([phone.disconnect(), tablet.disconnect()])
    for (const device of [phone, tablet]) await change(readerOf(device))
    tablet.connect()
    await syncDevices()
    // Reads the counter and the number of live occurrences together, since an undo has to lower
    // both.
    const sql = Sql`SELECT attributes ->> '$.madeCount' AS count, (SELECT count(*) FROM recipe_records
      WHERE deleted_at IS NULL AND content ->> '$.kind' = 'occurrence') AS dates
      FROM entities WHERE id = ?`
    return phone.db.get(sql, [soup])
  }
  const cook = { recipeId: soup, sessionId, note: null }
  // The devices finish at slightly different times, so the repeated finish has to be recognized by
  // the session and not by its time.
  const finish = (reader: RecipeReader) =>
    reader.finishCook({ ...cook, sessionRevision: 1, occurredAt: isoNow() })
  // The count goes from 1 to 2, with one occurrence for the session. Undoing brings it back to 1
  // and not 0, because the first cooking wasn't part of the session.
  expect(await madeAfter(finish)).toEqual({ count: 2, dates: 1 })
  const undo = (reader: RecipeReader) => reader.undoFinish({ ...cook, sessionRevision: 2 })
  expect(await madeAfter(undo)).toEqual({ count: 1, dates: 0 })
  expect([await refusedOn(phone), await refusedOn(tablet)]).toEqual([[], []])
})

test('if two devices choose different servings and foods, the last to sync wins, and corrections are kept', async () => {
  // Both devices expect revision 1, so the phone's choice is outdated when it arrives, but it
  // still has to win. Its 8 servings give a scale of 2, and the tablet's 6 give 1.5.
  const chooseServings = (device: TestDevice, cookingServings: number) =>
    readerOf(device).updateSelection(soup, {
      base: version,
      personalChanges: [],
      expectedSelection: { id: selectionId, revision: 1 },
      selection: { ...selection, cookingServings, batchScale: cookingServings / 4 },
    })
  const chooseFood = (device: TestDevice, label: string) =>
    readerOf(device).saveIngredientFood(soup, {
      sourceRevisionId: versionId,
      ingredient: leeks,
      personalChanges: [],
      food: { type: 'package', label, servingGrams: 1, calories: 1, protein: 1, carbs: 1, fat: 1 },
    })
  // The phone chooses first but syncs last. So it is the order of arrival that decides, not the
  // time of the choice.
  await chooseServings(phone, 8)
  await chooseFood(phone, 'Mine')
  await correct(phone, 'onions')
  await chooseServings(tablet, 6)
  await chooseFood(tablet, 'Theirs')
  await syncDevices()
  expect(await refusedOn(phone)).toEqual([])
  const view = await shownOn(tablet)
  // Both foods belong to the same ingredient, so just one may remain.
  const foods = liveRecordsOf(view.state.records, 'nutrition_evidence')
  expect(foods).toMatchObject([{ content: { food: { label: 'Mine' } } }])
  expect(view).toMatchObject({
    selection: { cookingServings: 8, batchScale: 2 },
    recipe: { ingredients: [{ text: 'onions' }] },
  })
})

test('foods that both devices matched automatically need no review', async () => {
  // Stands in for the network and finds no foods. Both devices get the context of the phone's
  // recipe.
  const matchFoods = async (): Promise<FoodMatches> => {
    const context = matchContextOf(await shownOn(phone)) ?? {}
    return { status: 'ready', signature: 's', context, foods: [], matches: [] }
  }
  for (const device of [phone, tablet]) {
    const found = readerOf(device).estimateNutrition(soup, { network: { matchFoods } })
    expect(await found).toBe('done')
  }
  await syncDevices()
  const { state } = await shownOn(phone)
  // The setup created two records, a version and a selection. A length of 3 leaves room for one
  // more, although both devices saved a result.
  expect(state).toMatchObject({ records: { length: 3 }, conflicts: [], groupConflicts: [] })
  expect(await refusedOn(phone)).toEqual([])
})

test('a correction made offline is carried over to a newer version', async () => {
  await correct(phone, 'onions')
  const context = { rows: accountRows(server.context.db, anna.userId), now: isoNow() }
  const next = newId()
  const read = testVersion({ ingredients: [testIngredient('leeks', 'young leeks')] })
  // Writes directly on the server, so nothing is carried over at this point. The phone's
  // correction still refers to the old version when it arrives.
  writeRecipeRecord(context, soup, { id: next, content: read })
  // The selection decides which version is shown, so it has to move to the new one as well.
  const moved = { ...selection, sourceRevisionId: next }
  writeRecipeRecord(context, soup, { id: selectionId, content: moved })
  await syncDevices()
  expect(await refusedOn(phone)).toEqual([])
  // The new version says "young leeks", so "onions" can only come from the correction. The line
  // has the same id in both versions.
  const expected = { id: next, recipe: { ingredients: [{ text: 'onions' }] } }
  await expect.poll(() => shownOn(tablet)).toMatchObject(expected)
})

test('a recipe with many versions can still be corrected', async () => {
  const context = { rows: accountRows(server.context.db, anna.userId), now: isoNow() }
  const ingredients = Array.from({ length: 100 }, (_, line) => testIngredient(`${line}`, 'leeks'))
  // Adds 20 versions with 100 lines each, so 2,000 lines. The selection stays on the first
  // version, which is the one being corrected.
  for (let reading = 0; reading < 20; reading++) {
    writeRecipeRecord(context, soup, { id: newId(), content: testVersion({ ingredients }) })
  }
  await syncDevices()
  await correct(phone, 'onions')
  await syncDevices()
  expect(await refusedOn(phone)).toEqual([])
})

test('if two devices edit one line, the edit that arrives last waits for review, and blocks further edits', async () => {
  await correct(phone, 'onions')
  await correct(tablet, 'garlic')
  await syncDevices()
  // The tablet's "garlic" arrived first and is shown on the phone too, while the phone's own
  // "onions" waits for review.
  const view = await shownOn(phone)
  expect(view.state.groupConflicts).toHaveLength(1)
  expect(view).toMatchObject({ recipe: { ingredients: [{ text: 'garlic' }] } })

  await expect(correct(phone, 'chives')).rejects.toThrow(RecipeReviewNeededError)
  expect(await readerOf(phone).draft(soup)).toMatchObject({ changes: { length: 1 } })
  await phone.write(
    dismissRefusals,
    view.state.groupConflicts.map(({ opId }) => opId),
  )
  // The same correction is accepted once the refusal is dismissed, and replaces the tablet's text.
  // The phone is still connected, so it is sent without another call to syncDevices.
  await correct(phone, 'chives')
  await expect
    .poll(async () => shownOn(tablet))
    .toMatchObject({
      recipe: { ingredients: [{ text: 'chives' }] },
    })
})
