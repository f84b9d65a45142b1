import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import type { RecipeRecordContent } from '@fendles/core/recipes/records/recordContents'
import { testChange, testSelection, testTimer } from '@fendles/core/recipes/records/testRecords'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { addRows, GONE, linkRow, noteRow } from '../database/testRows'
import { readOnce } from '../reads/makeRead'
import { noteWithRecipeToReviewRead, recipesToRereadRead } from './recipesToReread'
import {
  openTestRecipes,
  REFUSED,
  SELECTION_ID,
  SHOWN,
  SOUP,
  type TestRecipes,
  VERSION,
  VERSION_ID,
} from './testRecipeReader'

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
})
afterEach(() => recipes.db.close())

const change = (fields: object) =>
  recipes.write((ctx) => ctx.bulk(() => ctx.update(things, SOUP, fields)))

const FIELDS = { ingredients: ['Leeks'], madeCount: 2 }

test.each([
  ['an empty recipe has nothing to show', {}, {}, { status: 'none' }],
  ['a recipe without a version can get one', FIELDS, {}, { status: 'legacy', canAdopt: true }],
  [
    'a recipe with unreadable fields can’t get a version',
    { steps: 'Boil' },
    {},
    { status: 'legacy', canAdopt: false },
  ],
  [
    'a version is shown instead of the recipe’s fields',
    FIELDS,
    { version: VERSION },
    { status: 'ready', id: 'version' },
  ],
  [
    'a record from a newer app doesn’t hide the recipe’s fields',
    FIELDS,
    { new: { kind: 'aroma' } },
    { status: 'legacy' },
  ],
  [
    'the person has to choose a version if two of them have changes',
    {},
    { a: VERSION, b: VERSION, c: servingsChange('a'), d: servingsChange('b') },
    { status: 'choose' },
  ],
  [
    'reports that the chosen version is missing',
    {},
    { version: VERSION, choice: testSelection({ sourceRevisionId: 'gone' }) },
    { status: 'missing_version', id: 'gone' },
  ],
])('%s', async (_what, attributes, records, expected) => {
  await change({ attributes })
  await recipes.download(records)
  expect(await recipes.reader.view(SOUP)).toMatchObject(expected)
})

test('the person’s name for a recipe replaces its title', async () => {
  await recipes.download({ version: { ...VERSION, title: 'Vichyssoise' } })
  const view = () => recipes.reader.view(SOUP)
  expect(await view()).toMatchObject({ recipe: { title: 'Vichyssoise' } })
  await change({ name: 'Leek soup', name_status: 'corrected' })
  expect(await view()).toMatchObject({ recipe: { title: 'Leek soup' } })
})

test('each record says whether the server has it or refused it', async () => {
  const { store, reader, upload } = recipes
  await recipes.download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  const write = (id: string, content: RecipeRecordContent) =>
    store.writeRecord(SOUP, { id, expectedRevision: 0, content })
  const [refused, waiting] = [newId(), newId()]
  await write(refused, servingsChange(VERSION_ID))
  await upload(REFUSED)
  await write(waiting, testTimer())

  const { context, state } = await reader.view(SOUP)
  expect(state.conflicts).toHaveLength(1)
  expect(state.records.map(({ id, status }) => [id, status])).toEqual([
    [VERSION_ID, 'saved'],
    [SELECTION_ID, 'saved'],
    [refused, 'failed'],
    [waiting, 'pending'],
  ])
  expect(context.records.map(({ id }) => id)).toContain(refused)
  // Until the refused change has been reviewed, the recipe can't be changed.
  await expect(reader.markCarryOverSeen(SOUP)).rejects.toThrow(RecipeReviewNeededError)
})

function servingsChange(versionId: string, value = 6) {
  return testChange({ type: 'yield', value }, versionId)
}

test('finds the note whose recipe has to be reviewed, until that note is deleted', async () => {
  const { db, download } = recipes
  const [other, waiting] = [newId(), newId()]
  await addRows(db, notes, [noteRow({ id: other }), noteRow({ id: waiting })])
  await addRows(db, thingLinks, [linkRow(other, SOUP), linkRow(waiting, SOUP)])
  const reading = (itemId: NoteId, issues: object[]) =>
    ({ kind: 'source_job', status: 'incomplete', itemId, issues }) as const
  // Reading `other` again found less than the saved recipe contains. That needs no review.
  await download({ a: reading(other, [{ field: 'reading' }]), b: reading(waiting, []) })
  expect(await readOnce(db, noteWithRecipeToReviewRead())).toEqual([{ noteId: waiting }])

  await recipes.write((ctx) => ctx.bulk(() => ctx.update(notes, waiting, GONE)))
  expect(await readOnce(db, noteWithRecipeToReviewRead())).toEqual([])
  expect(await readOnce(db, recipesToRereadRead())).toEqual([])
})
