import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'
import { storedRecipe } from './storedRecipe'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const REST = '- 3 eggs\n- 1 pinch salt\n- butter\n## Steps\n1.'
const PANCAKES = `# Pancakes\n## Ingredients\n- 250 g flour\n- 5 dl milk\n${REST} Whisk it all and fry thin pancakes.`
const MORE_MILK = PANCAKES.replace('5 dl', '6 dl')
const BAKED = PANCAKES.replace('Whisk it all and fry thin', 'Stir it, let it rest and bake thick')
const CREPES = PANCAKES.replace('# Pancakes', '# Crêpes')
const OTHER_CREPES = '# Crêpes\n## Ingredients\n- 250 g flour\n- 1 l water\n## Steps\n1. Bake them.'
const OTHER_PANCAKES = `# Pancakes\n## Ingredients\n- 500 g potatoes\n${REST} Grate them and fry them.`
const OMELETTE = `# Omelette\n## Ingredients\n${REST} Beat them and fry them.`
/** Always in the first note, because similar dishes must not be mistaken for each other. */
const WAFFLES = `# Waffles\n## Ingredients\n- 300 g flour\n${REST} Bake them in the iron.`

/** The new texts of the notes `a`, `b` and `c`. Null deletes a note, and a text restores it. */
type Texts = { a?: string | null; b?: string | null; c?: string | null }

test.each<[string, Texts[], { a?: string[]; b?: string[]; c?: string[] }]>([
  ['is edited', [{ a: MORE_MILK }], { a: ['Pancakes'] }],
  ['is renamed', [{ a: CREPES }], { a: ['Crêpes'] }],
  ['is renamed, then rewritten', [{ a: CREPES }, { a: OTHER_CREPES }], { a: ['Crêpes'] }],
  [
    'is renamed, and its old name given to another dish',
    [{ a: `${OTHER_PANCAKES}\n\n${CREPES}` }],
    { a: ['Crêpes', 'new Pancakes'] },
  ],
  ['is replaced by a similar dish', [{ a: OMELETTE }], { a: ['Pancakes', 'new Omelette'] }],
  ['is cut and pasted back', [{ a: '' }, { a: PANCAKES }], { a: ['Pancakes'] }],
  ['moves', [{ a: '' }, { b: PANCAKES }], { a: [], b: ['Pancakes'] }],
  ['moves and is edited', [{ a: '' }, { b: MORE_MILK }], { a: [], b: ['Pancakes'] }],
  ['moves and is renamed', [{ a: '' }, { b: CREPES }], { a: [], b: ['Crêpes'] }],
  [
    'moves, and another dish takes its place',
    [{ a: OTHER_PANCAKES }, { b: PANCAKES }],
    { a: ['new Pancakes'], b: ['Pancakes'] },
  ],
  [
    'moves back',
    [{ a: '' }, { b: PANCAKES }, { b: '' }, { a: PANCAKES }],
    { a: ['Pancakes'], b: [] },
  ],
  [
    'moves, and only the cut is undone',
    [{ a: '' }, { b: PANCAKES }, { a: PANCAKES }],
    { a: ['copy of Pancakes'], b: ['Pancakes'] },
  ],
  [
    'moves to a note that is then deleted, before another dish is written',
    [{ a: '' }, { b: PANCAKES }, { b: null }, { a: OTHER_PANCAKES }],
    { a: ['new Pancakes'] },
  ],
  [
    'moves out of a note that is then deleted',
    [{ a: '' }, { b: PANCAKES }, { b: '' }, { b: null }, { c: PANCAKES }],
    { a: [], c: ['Pancakes'] },
  ],
  ['is copied', [{ b: PANCAKES }], { a: ['Pancakes'], b: ['copy of Pancakes'] }],
  ['is copied and renamed', [{ b: CREPES }], { a: ['Pancakes'], b: ['copy of Crêpes'] }],
  [
    'is copied in its note',
    [{ a: `${PANCAKES}\n\n${PANCAKES}` }],
    { a: ['Pancakes', 'copy of Pancakes'] },
  ],
  ['is copied, then deleted', [{ b: PANCAKES }, { a: null }], { b: ['copy of Pancakes'] }],
  [
    'is copied, before its own text is deleted',
    [{ b: CREPES }, { a: '' }],
    { a: [], b: ['Crêpes'] },
  ],
  ['is pasted into the wrong note', [{ b: PANCAKES }, { b: '' }], { a: ['Pancakes'], b: [] }],
  [
    'is copied in its note, before one text is deleted',
    [{ a: `${PANCAKES}\n\n${PANCAKES}` }, { a: PANCAKES }],
    { a: ['Pancakes'] },
  ],
  [
    'gets new steps, then is copied',
    [{ a: BAKED }, { b: BAKED }],
    { a: ['Pancakes'], b: ['copy of Pancakes'] },
  ],
  [
    'is deleted with its note, pasted elsewhere, then restored',
    [{ a: null }, { b: PANCAKES }, { a: PANCAKES }],
    { a: ['Pancakes'], b: ['copy of Pancakes'] },
  ],
  [
    'has the name of another dish in another note',
    [{ b: OTHER_PANCAKES }],
    { a: ['Pancakes'], b: ['new Pancakes'] },
  ],
])('keeps the corrections of a recipe that %s', async (_case, changes, expected) => {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const ids: Record<'a' | 'b' | 'c', NoteId> = { a: newId(), b: newId(), c: newId() }
  const write = async (texts: Texts) => {
    for (const name of ['a', 'b', 'c'] as const) {
      const text = texts[name]
      if (text === undefined) continue
      await writeNote(
        anna,
        ids[name],
        name === 'a' && text !== null ? `${text}\n\n${WAFFLES}` : text,
      )
    }
  }
  await write({ a: PANCAKES })
  const id = at(recipesOn(anna, ids.a), 0).id
  await siftFlour(anna, id)
  for (const texts of changes) await write(texts)

  const nameOf = (recipe: { id: ThingId; name: string }) => {
    const isCorrected = flourOf(anna, recipe.id)?.preparation === 'sifted'
    if (recipe.id === id) return isCorrected ? recipe.name : `uncorrected ${recipe.name}`
    return `${isCorrected ? 'copy of' : 'new'} ${recipe.name}`
  }
  for (const name of ['a', 'b', 'c'] as const) {
    if (!expected[name]) continue
    // Also saves changes that were waiting until the person stops writing.
    const body = { requestId: newId() }
    await anna.ask(paths.note.readRecipes(ids[name]), { method: 'POST', body })
    const names = recipesOn(anna, ids[name]).map(nameOf)
    expect(names.filter((one) => one !== 'new Waffles')).toEqual(expected[name])
  }
})

test('doesn’t save a recipe whose text is deleted while it is being read', async () => {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const id = await anna.note(PANCAKES)
  const reading = readNote(anna, id)
  anna.rows.update(notes, id, { content: '' })
  await reading
  expect(recipesOn(anna, id)).toEqual([])
})

test('keeps a correction made offline to a copy that was deleted with its text', async () => {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const id: NoteId = newId()
  for (const one of [newId(), id]) await writeNote(anna, one, PANCAKES)
  const copy = at(recipesOn(anna, id), 0).id
  const correction = { ...siftedFlour(anna, copy), clientUpdatedAt: new Date().toISOString() }
  await writeNote(anna, id, '')
  expect(anna.rows.find(things, copy)?.deleted_at).not.toBeNull()
  await anna.outcomes(correction)
  expect(anna.rows.find(things, copy)?.deleted_at).toBeNull()
  expect(flourOf(anna, copy)?.preparation).toBe('sifted')
})

/** Writes a whole note, and lets the server read it as it does when somebody stops writing. */
async function writeNote(anna: TestAccount, id: NoteId, content: string | null): Promise<void> {
  const before = anna.rows.find(notes, id)
  if (content === null) await anna.push(noteOp(id, {}, { op: 'delete' }))
  else if (before) await anna.push(noteOp(id, { content, contentBase: before.content }))
  else await anna.push(noteOp(id, { content, source: 'text' }))
  if (content !== null && before?.deleted_at) await anna.push(noteOp(id, {}))
  await readNote(anna, id)
}

function readNote({ userId }: TestAccount, id: NoteId): Promise<void> {
  const job = { kind: 'read_note', account: userId, subject: id } as const
  return server.context.recipes.findRecipes(job, new AbortController().signal)
}

const recipesOn = ({ rows }: TestAccount, noteId: NoteId) =>
  rows
    .where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
    .flatMap(({ entity_id }) => rows.find(things, entity_id) ?? [])
    .filter(({ kind, deleted_at }) => kind === 'recipe' && deleted_at === null)

function flourOf({ rows }: TestAccount, recipeId: ThingId) {
  const recipe = storedRecipe(rows, recipeId)
  return recipe?.status === 'ready' ? recipe.recipe.ingredients[0] : undefined
}

async function siftFlour(anna: TestAccount, recipeId: ThingId): Promise<void> {
  expect(await anna.outcomes(siftedFlour(anna, recipeId))).toEqual(['applied'])
}

function siftedFlour(anna: TestAccount, recipeId: ThingId) {
  const recipe = storedRecipe(anna.rows, recipeId)
  const flour = flourOf(anna, recipeId)
  if (recipe?.status !== 'ready' || !flour) throw new Error('There is no flour.')
  const target = { type: 'ingredient', id: flour.id, value: { ...flour, preparation: 'sifted' } }
  const content = { kind: 'personal_change', sourceRevisionId: recipe.id, target }
  const payload = { recipeId, expectedRevision: 0, content }
  return { entity: 'recipe_record', entityId: newId(), payload }
}
