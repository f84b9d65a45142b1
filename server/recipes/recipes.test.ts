import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { readOlderRecipe } from '@fendles/core/recipes/older/readOlderRecipe'
import { cookFoods } from '@fendles/core/recipes/reader/cookFoods'
import { apartVersionIdsOf } from '@fendles/core/recipes/records/apartVersionIdsOf'
import { liveRecordsOf, versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { readRecipe } from '@fendles/core/recipes/records/readRecipe'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { testIngredient, testSession } from '@fendles/core/recipes/records/testRecords'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestProvider } from '../ai/testProvider'
import { startTestSite, type TestSite } from '../links/testSite'
import { noteOp, openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { sourceOf } from '../sources/sourceRows'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { read_texts } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { restoreRecipeInNote } from './readingChoices'
import { recipeRecords, writeRecipeRecord } from './recipeRecords'
import { storedRecipe } from './storedRecipe'

let site: TestSite
let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  site = await startTestSite()
  server = await startTestServer({ ownSites: [site.origin] })
})
afterAll(async () => {
  await server.stop()
  await site.stop()
})
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

const SOUP = {
  '@type': 'Recipe',
  name: 'Lentil soup',
  recipeYield: '4 servings',
  recipeIngredient: ['300 g lentils', '2 onions, chopped'],
  recipeInstructions: ['Soften the onions for 8 minutes.', 'Add the lentils and boil them.'],
}

function publish(data: object, path = '/soup'): string {
  site.pages.set(
    path,
    `<title>Soup</title><script type="application/ld+json">${JSON.stringify(data)}</script>`,
  )
  return site.origin + path
}

async function save(content: string): Promise<NoteId> {
  const id = newId()
  await anna.push(noteOp(id, { content, source: 'text' }))
  return id
}

async function addTextFile(note: NoteId, text: string): Promise<void> {
  const bytes = Buffer.from(text)
  const file = { id: newId(), kind: 'file', mime: 'text/plain', byteSize: bytes.length }
  const body = { ...file, inline: false, addedAt: new Date().toISOString() }
  const { uploadUrl } = await ask(paths.files.upload(note), body)
  await fetch(uploadUrl, { method: 'PUT', body: bytes })
}

const recipesOn = (noteId: string) =>
  anna.rows
    .where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
    .flatMap(({ entity_id }) => anna.rows.find(things, entity_id) ?? [])
    .filter(({ kind, deleted_at }) => kind === 'recipe' && deleted_at === null)

async function recipeOf(noteId: string): Promise<ThingId> {
  await expect.poll(() => recipesOn(noteId).length).toBe(1)
  return recipesOn(noteId)[0]?.id ?? idFrom('')
}

function shown(recipeId: ThingId) {
  const records = recipeRecords(anna.rows, recipeId)
  const versions = versionsOf(records)
  const [selection] = liveRecordsOf(records, 'selection')
  const read = readRecipe({
    versions,
    selection: selection?.content ?? null,
    personalChanges: liveRecordsOf(records, 'personal_change').toReversed(),
    apartVersionIds: apartVersionIdsOf(records),
  })
  return { records, versions, selection, read }
}

/** Writes a record as a device does. */
async function write(
  recipeId: ThingId,
  content: object,
  existing?: { id: string; revision: number },
) {
  const payload = { recipeId, expectedRevision: existing?.revision ?? 0, content }
  const op = { entity: 'recipe_record', entityId: existing?.id ?? newId(), payload }
  expect(await anna.outcomes(op)).toEqual(['applied'])
  return op.entityId
}

const foodOf = ({ id, amount }: IngredientLine, sourceRevisionId: string) => ({
  kind: 'nutrition_evidence',
  sourceRevisionId,
  personalChanges: [],
  sessionChanges: [],
  ingredientId: id,
  amount,
  included: true,
  foodOrigin: 'automatic',
  food: { type: 'unknown' },
})
const change = (sourceRevisionId: string, target: object) => ({
  kind: 'personal_change',
  sourceRevisionId,
  target,
})

async function ask(path: string, body?: object) {
  const answer = await anna.ask(path, body && { method: 'POST', body })
  return answer.json()
}

async function readAgain(recipeId: ThingId) {
  const { status, jobId } = await ask(paths.recipe.reread(recipeId), { idempotencyKey: newId() })
  expect(status).toBe('queued')
  const job = () => ask(paths.recipe.readJob(recipeId, jobId))
  await expect.poll(async () => (await job()).status).not.toMatch(/queued|running/)
  return job()
}

test('creates a recipe from a saved link, with the details on its page', async () => {
  const data = {
    ...SOUP,
    totalTime: 'PT40M',
    recipeCuisine: 'turkish cuisine',
    suitableForDiet: 'https://schema.org/VeganDiet',
    recipeCategory: 'Main course',
  }
  const id = await recipeOf(await save(`${publish(data)} for Sunday`))
  const { read } = shown(id)
  expect(read).toMatchObject({ status: 'ready', recipe: { title: 'Lentil soup', yield: 4 } })
  if (read.status !== 'ready') return
  const [lentils, onions] = read.recipe.ingredients
  expect(read.recipe.steps).toMatchObject([
    { durationSeconds: 480, ingredientUses: [{ ingredientId: onions?.id, amount: { value: 2 } }] },
    { durationSeconds: null, ingredientUses: [{ ingredientId: lentils?.id }] },
  ])
  expect(JSON.parse(anna.rows.find(things, id)?.attributes ?? '')).toMatchObject({
    totalMinutes: 40,
    cuisine: 'Turkish',
    dietary: ['vegan'],
    mealType: 'dinner',
    sourceUrl: `${site.origin}/soup`,
  })
  // The same page in another note belongs to the same recipe, which stays as it is if the page now has less.
  expect(await recipeOf(await save(`${site.origin}/soup`))).toBe(id)
  publish({ ...data, recipeInstructions: [], recipeIngredient: ['300 g lentils'] })
  expect(await recipeOf(await save(`${site.origin}/soup`))).toBe(id)
  expect(shown(id)).toMatchObject({ versions: [{ id: read.id }], read: { id: read.id } })
})

test('a copied note has its own recipe, with the person’s corrections', async () => {
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [flour] = read.recipe.ingredients
  const value = { ...flour, preparation: 'sifted' }
  await write(id, change(read.id, { type: 'ingredient', id: flour?.id, value }))
  const copy: NoteId = newId()
  await ask(paths.note.duplicate(note), { id: copy, title: null, content: PANCAKES })
  const copiedId = await recipeOf(copy)
  const content = PANCAKES.replace('2 dl', '5 dl')
  await anna.push(noteOp(copy, { content, contentBase: PANCAKES }))
  await ask(paths.note.readRecipes(copy), { requestId: newId() })
  const flourOf = (recipeId: ThingId) => {
    const { read: latest } = shown(recipeId)
    const [line] = latest.status === 'ready' ? latest.recipe.ingredients : []
    return [line?.amount.value, line?.preparation]
  }
  expect([id, copiedId].map(flourOf)).toEqual([
    [2, 'sifted'],
    [5, 'sifted'],
  ])
})

test('a correction stays with its ingredient if the note then says "2 onions" or corrects a typo too', async () => {
  const before = '# Soup\n## Ingredients\n- 1 onion\n- 3 carots\n## Steps\n1. Boil them.'
  const note = await save(before)
  const id = await recipeOf(note)
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [onion, carrots] = read.recipe.ingredients
  for (const value of [
    { ...onion, preparation: 'diced' },
    { ...carrots, text: 'carrots' },
  ]) {
    await write(id, change(read.id, { type: 'ingredient', id: value.id, value }))
  }
  const content = before.replace('1 onion', '2 onions').replace('3 carots', '4 carrots')
  await anna.push(noteOp(note, { content, contentBase: before }))
  await ask(paths.note.readRecipes(note), { requestId: newId() })
  const { read: latest, records } = shown(id)
  const lines = latest.status === 'ready' ? latest.recipe.ingredients : []
  expect(lines.map(({ text, amount, preparation }) => [amount.value, text, preparation])).toEqual([
    [2, 'onions', 'diced'],
    [4, 'carrots', null],
  ])
  const [carryOver] = liveRecordsOf(records, 'carry_over')
  expect(carryOver?.content.entries.map(({ outcome }) => outcome)).not.toContain('not_carried')
})

test('updates a recipe from its page and keeps the person’s changes', async () => {
  const note = await save(publish(SOUP))
  const id = await recipeOf(note)
  const { read: first, selection } = shown(id)
  if (first.status !== 'ready' || !selection) throw new Error('There is no recipe.')
  const [lentils, onions] = first.recipe.ingredients
  const [soften, boil] = first.recipe.steps
  if (!lentils || !onions || !soften || !boil) throw new Error('There are no lines.')
  const more = { ...lentils, amount: { ...lentils.amount, value: 350, text: '350 g' } }
  const salt = { ...lentils, id: newId(), text: 'salt' }
  for (const target of [
    { type: 'ingredient', id: lentils.id, value: more },
    { type: 'ingredient', id: salt.id, value: salt },
    { type: 'step', id: soften.id, value: { ...soften, text: 'Soften them for 20 minutes.' } },
    { type: 'title', value: 'Our soup' },
  ]) {
    await write(id, change(first.id, target))
  }
  const forSix = { ...selection.content, cookingServings: 6, batchScale: 1.5 }
  await write(id, forSix, selection)

  publish({
    ...SOUP,
    recipeIngredient: ['300 g red lentils', '3 onions, chopped', '1 lemon'],
    recipeInstructions: ['Add the lentils and boil them.', 'Squeeze the lemon over it.'],
  })
  const job = await readAgain(id)
  expect(job).toMatchObject({ status: 'ready', selection: 'moved', issues: [] })
  const { read, versions, records, selection: moved } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  expect(versions).toHaveLength(2)
  expect(read.recipe.title).toBe('Our soup')
  expect(read.recipe.ingredients.map(({ text, amount }) => `${amount.text} ${text}`)).toEqual([
    '350 g lentils',
    '3 onions',
    '1 lemon',
    '300 g salt',
  ])
  expect(read.recipe.steps.map(({ text }) => text)).toEqual([
    'Add the lentils and boil them.',
    'Squeeze the lemon over it.',
  ])
  expect(moved?.content).toMatchObject({ cookingServings: 6, batchScale: 1.5 })
  const [carryOver] = liveRecordsOf(records, 'carry_over')
  expect(carryOver?.id).toBe(job.carryOverId)
  expect(carryOver?.content.entries.map(({ outcome, reason }) => reason ?? outcome)).toEqual([
    'carried',
    'carried',
    'line_gone',
    'carried',
  ])

  // The person hasn't decided about the change to the removed step, so the next version lists it again.
  publish({ ...SOUP, recipeIngredient: ['300 g red lentils', '3 onions, chopped', '2 lemons'] })
  const next = await readAgain(id)
  const entries = liveRecordsOf(recipeRecords(anna.rows, id), 'carry_over')
    .find((record) => record.id === next.carryOverId)
    ?.content.entries.map(({ outcome }) => outcome)
  expect(entries?.filter((outcome) => outcome === 'not_carried')).toHaveLength(1)
  // The page hasn't changed.
  expect(await readAgain(id)).toMatchObject({ status: 'ready', issues: [] })
  expect(shown(id).versions).toHaveLength(3)
  const name = 'Grandma’s soup'
  await anna.push({ entity: 'entity', entityId: id, payload: { name } })
  for (const lemons of ['3 lemons', '4 lemons']) {
    publish({ ...SOUP, recipeIngredient: ['300 g red lentils', '3 onions, chopped', lemons] })
    await readAgain(id)
    expect(anna.rows.find(things, id)?.name).toBe(name)
  }
  // Most of the recipe is behind a paywall now.
  publish({ ...SOUP, recipeInstructions: [], recipeIngredient: ['300 g red lentils'] })
  const less = await readAgain(id)
  expect(less).toMatchObject({ status: 'incomplete', issues: [{ field: 'reading' }] })
  site.pages.delete('/soup')
  expect(await readAgain(id)).toMatchObject({
    status: 'failed',
    error: 'The page is no longer there.',
  })
  expect(shown(id).read).toMatchObject({ status: 'ready', id: shown(id).versions[0]?.id })
})

test('if a recipe lists butter twice, each line keeps the person’s changes', async () => {
  const recipeIngredient = ['100 g butter', '200 g flour']
  const id = await recipeOf(await save(publish({ ...SOUP, recipeIngredient }, '/cake')))
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [butter] = read.recipe.ingredients
  if (!butter) throw new Error('There is no butter.')
  const withAmount = (text: string, line = butter.id) => {
    const value = { ...butter, id: line, amount: { ...butter.amount, text } }
    return write(id, change(read.id, { type: 'ingredient', id: line, value }))
  }
  await withAmount('120 g')
  await withAmount('10 g', newId())
  publish({ ...SOUP, recipeIngredient: ['50 g butter', ...recipeIngredient] }, '/cake')
  await readAgain(id)
  expect(shown(id).read).toMatchObject({
    recipe: {
      ingredients: ['50 g', '120 g', '200 g', '10 g'].map((text) => ({ amount: { text } })),
    },
  })
})

test('keeps showing the earlier version that the person chose, and offers the new one', async () => {
  const id = await recipeOf(await save(publish(SOUP)))
  const first = shown(id).versions[0]?.id ?? ''
  publish({ ...SOUP, recipeIngredient: ['300 g lentils', '3 onions, chopped'] })
  await readAgain(id)
  const { selection } = shown(id)
  await write(id, { ...selection?.content, sourceRevisionId: first }, selection)
  publish({ ...SOUP, recipeIngredient: ['300 g lentils', '4 onions, chopped'] })
  expect(await readAgain(id)).toMatchObject({ status: 'ready', selection: 'kept' })
  const { read, versions } = shown(id)
  expect(read).toMatchObject({ id: first, otherVersionId: versions[0]?.id })
})

test('offers to type in the recipe of a page that can’t be opened, if its address contains “recipe”', async () => {
  const [soup, news] = [
    await save(`${site.origin}/recipes/gone`),
    await save(`${site.origin}/gone`),
  ]
  const named = (id: NoteId) =>
    anna.rows.where(named_things, Sql`"item_id" = ? AND "kind" = 'recipe'`, id)
  // With this status, the app shows a button to type in the recipe.
  await expect.poll(() => named(soup)[0]?.status).toBe('none')
  await expect.poll(() => sourceOf(anna.rows, news)?.read_status).toBe('failed')
  expect(named(news)).toEqual([])
})

test('if the person asks for a recipe while the page is still being read, looks for it afterwards', async () => {
  let answer = (_page: string) => {}
  site.pages.set('/slow', (response) => {
    answer = (page) => response.setHeader('content-type', 'text/html').end(page)
  })
  const note = await save(`${site.origin}/slow`)
  await expect.poll(() => sourceOf(anna.rows, note)?.read_status).toBe('reading')
  expect(await ask(paths.note.readRecipes(note), { requestId: newId() })).toMatchObject({
    status: 'reading',
  })
  answer('<title>News</title><p>No recipe today.')
  const ofRecipe = Sql`"item_id" = ? AND "kind" = 'recipe'`
  await expect.poll(() => anna.rows.where(named_things, ofRecipe, note)[0]?.status).toBe('none')
})

test('a recipe that was deleted while its page was being read can be read again after it is restored', async () => {
  const id = await recipeOf(await save(publish(SOUP)))
  let answer: ((page: string) => void) | undefined
  site.pages.set('/soup', (response) => {
    answer = (page) => response.setHeader('content-type', 'text/html').end(page)
  })
  const reread = () => ask(paths.recipe.reread(id), { idempotencyKey: newId() })
  const { jobId } = await reread()
  await expect.poll(() => answer).toBeDefined()
  await anna.push({ entity: 'entity', entityId: id, op: 'delete' })
  answer?.('<title>Soup</title>')
  const statusOf = () => JSON.parse(anna.rows.find(recipe_records, jobId)?.content ?? '').status
  await expect.poll(statusOf).toBe('canceled')
  await anna.push({ entity: 'entity', entityId: id })
  publish(SOUP)
  expect(await reread()).toMatchObject({ status: 'queued' })
})

test('a removed recipe isn’t restored until the person chooses to', async () => {
  const note = await save(publish(SOUP))
  const id = await recipeOf(note)
  await anna.push({ entity: 'entity', entityId: id, op: 'delete' })
  const read = () => ask(paths.note.readRecipes(note), { requestId: newId() })
  expect(await read()).toMatchObject({ status: 'reading', hasRemoved: true })
  expect(recipesOn(note)).toEqual([])
  const [job] = liveRecordsOf(recipeRecords(anna.rows, id), 'source_job')
  expect(job?.content).toMatchObject({ status: 'incomplete', automaticReview: true, itemId: note })

  const jobId = job?.id ?? ''
  const choices = () => ask(paths.recipe.jobChoices(id, jobId))
  const [found] = (await choices()).candidates
  expect(found).toMatchObject({ unavailableReason: 'removed_recipe', restore: { recipeId: id } })
  const { recipeKey: key, sourceOrigin } = found.candidate
  const choice = { choices: [{ key, sourceOrigin }] }
  expect(await ask(paths.recipe.selectFromJob(id, jobId), choice)).toEqual({ status: 'changed' })
  const request = { ...found.restore, key, sourceOrigin }
  expect(await ask(paths.recipe.restoreFromJob(id, jobId), request)).toEqual({ status: 'ready' })
  expect((await ask(paths.recipe.rereads)).review).toEqual([])
  const says = { yield: 4, ingredients: ['300 g lentils', '2 onions, chopped'] }
  expect((await choices()).candidates).toMatchObject([
    { says, savedRecipes: [{ title: 'Lentil soup' }] },
  ])
  expect(await ask(paths.recipe.selectFromJob(id, jobId), choice)).toEqual({
    status: 'ready',
    recipes: [{ recipeId: id, key, sourceOrigin }],
  })
  expect(recipesOn(note)).toHaveLength(1)
  expect(await read()).toEqual({ status: 'nothing_to_read', workflowId: null })
})

test('a removed recipe needs no review once it has been restored and read again', async () => {
  const note = await save(publish(SOUP))
  const id = await recipeOf(note)
  await anna.push({ entity: 'entity', entityId: id, op: 'delete' })
  await ask(paths.note.readRecipes(note), { requestId: newId() })
  restoreRecipeInNote({ rows: anna.rows, now: isoNow() }, { id: note }, id)
  const toReview = async () => (await ask(paths.recipe.rereads)).review
  expect(await toReview()).toEqual([id])
  await readAgain(id)
  expect(await toReview()).toEqual([])
})

const PANCAKES = '# Pancakes\n## Ingredients\n- 2 dl flour\n## Steps\n1. Fry it.'

test('keeps changes to a recipe from a page when the recipe is edited in another note', async () => {
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const page = publish({ ...SOUP, name: 'Pancakes', recipeIngredient: ['300 g flour'] }, '/pan')
  const ofPage = newId()
  await anna.push(noteOp(ofPage, { content: page, source: 'text' }), {
    entity: 'item_entity',
    entityId: ofPage,
    payload: { entityId: id },
  })
  await expect.poll(() => shown(id).versions).toHaveLength(2)
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [flour] = read.recipe.ingredients
  const value = { ...flour, text: 'rye flour' }
  await write(id, change(read.id, { type: 'ingredient', id: flour?.id, value }))
  const content = `${PANCAKES}\n2. Turn it.`
  await anna.push(noteOp(note, { content, contentBase: PANCAKES }))
  await ask(paths.note.readRecipes(note), { requestId: newId() })
  // The older version isn't overwritten, because a device may have corrections to the page's version that it hasn't sent.
  expect(shown(id)).toMatchObject({
    read: { recipe: { ingredients: [{ text: 'rye flour' }] } },
    versions: { length: 3 },
  })
})

test('editing the note that a recipe is written in doesn’t add a version', async () => {
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const before = shown(id)
  const content = PANCAKES.replace('2 dl flour', '3 dl flour\n- 2 eggs')
  await anna.push(noteOp(note, { content, contentBase: PANCAKES }))
  const read = () => ask(paths.note.readRecipes(note), { requestId: newId() })
  expect(await read()).toMatchObject({ status: 'reading' })
  const after = shown(id)
  expect(after.versions.map((version) => version.id)).toEqual(before.versions.map((one) => one.id))
  expect(after.read).toMatchObject({
    recipe: { ingredients: [{ text: 'flour', amount: { value: 3 } }, { text: 'eggs' }] },
  })
  expect(await read()).toEqual({ status: 'nothing_to_read', workflowId: null })
  expect(await ask(paths.note.readRecipes(await save('Fry it.')), { requestId: newId() })).toEqual({
    status: 'nothing_to_read',
    workflowId: null,
  })
})

test('finds a recipe without headings if the person asks for it, and updates it when the note changes', async () => {
  const carbonara = 'Carbonara\n200 g pasta\n100 g bacon\n2 eggs\nBoil the pasta.\nFry the bacon.'
  const note = await save(carbonara)
  const read = () => ask(paths.note.readRecipes(note), { requestId: newId() })
  expect(await read()).toMatchObject({ status: 'reading' })
  const id = await recipeOf(note)
  const content = `${carbonara}\nMix it all.`
  await anna.push(noteOp(note, { content, contentBase: carbonara }))
  await expect
    .poll(() => shown(id).read)
    .toMatchObject({ recipe: { title: 'Carbonara', steps: [{}, {}, { text: 'Mix it all.' }] } })
})

test('finds recipes that were written or imported while AI was off as soon as it is on', async () => {
  await anna.allowAi('declined')
  const content = 'Ingredients\n- 200 g flour\n- 2 eggs\n\nMethod\n1. Mix everything.'
  const typed = await save(content)
  const imported: NoteId = newId()
  await anna.push(noteOp(imported, { content, source: 'import' }))
  await expect.poll(() => anna.rows.where(read_texts, Sql`TRUE`)).toHaveLength(2)
  expect([typed, imported].flatMap(recipesOn)).toEqual([])
  await anna.allowAi()
  await recipeOf(typed)
  await recipeOf(imported)
})

test('reading a page again with a newer parser adds a version only if the recipe comes out different', async () => {
  const id = await recipeOf(
    await save(publish({ ...SOUP, recipeIngredient: ['1-1/2 cups stock'] })),
  )
  const { versions } = shown(id)
  const [version] = versions
  if (version?.content.kind !== 'source_revision') throw new Error('There is no version.')
  const { content } = version
  const writeEarlierReading = (text: string) =>
    writeRecipeRecord({ rows: anna.rows, now: isoNow() }, id, {
      id: version.id,
      content: {
        ...content,
        sourceVersion: 'of an earlier reader',
        ingredients: content.ingredients.map((line) => ({ ...line, text })),
      },
    })
  writeEarlierReading('stock')
  await readAgain(id)
  expect(shown(id).versions).toHaveLength(1)
  writeEarlierReading('-1/2 cups stock')
  await readAgain(id)
  expect(shown(id).read).toMatchObject({ recipe: { ingredients: [{ text: 'stock' }] } })
})

test('updates a recipe automatically when its note changes', async () => {
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const steps = () => {
    const { read } = shown(id)
    return read.status === 'ready' ? read.recipe.steps.map(({ text }) => text) : []
  }
  const content = `${PANCAKES.replace('# Pancakes\n', '')}\n2. Turn it.\n3. Eat it.`
  await anna.push(noteOp(note, { content, contentBase: PANCAKES }))
  await expect.poll(steps).toEqual(['Fry it.', 'Turn it.', 'Eat it.'])
  expect(shown(id).versions).toHaveLength(1)
  const name = () => anna.rows.find(things, id)?.name
  // The note no longer has a title, so the recipe keeps its name.
  expect(name()).toBe('Pancakes')
  await anna.push(noteOp(note, { title: 'Crêpes for 8' }))
  await expect.poll(name).toBe('Crêpes for 8')
  await expect.poll(() => shown(id).read).toMatchObject({ recipe: { yield: 8 } })

  // A recipe that was cooked keeps that version, and gets one more.
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  await write(id, testSession({ sourceRevisionId: read.id }))
  let before = content
  for (const last of ['Share it.', 'Enjoy it.']) {
    const next = content.replace('Eat it.', last)
    await anna.push(noteOp(note, { content: next, contentBase: before }))
    await expect.poll(steps).toEqual(['Fry it.', 'Turn it.', last])
    expect(shown(id).versions).toHaveLength(2)
    before = next
  }
})

test('a new amount in the note replaces a corrected amount, but keeps a corrected preparation', async () => {
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [flour] = read.recipe.ingredients
  if (!flour) throw new Error('There is no flour.')
  // Foods that a device matched automatically don't count as the person's changes.
  await write(id, foodOf(flour, read.id))
  const ingredientsAfterEdit = async (before: string, content: string) => {
    await anna.push(noteOp(note, { content, contentBase: before }))
    await ask(paths.note.readRecipes(note), { requestId: newId() })
    const { read: latest } = shown(id)
    return (
      latest.status === 'ready' &&
      latest.recipe.ingredients.map((line) => {
        return [line.amount.value, line.text, line.preparation]
      })
    )
  }
  const three = PANCAKES.replace('2 dl', '3 dl')
  expect(await ingredientsAfterEdit(PANCAKES, three)).toEqual([[3, 'flour', null]])
  expect(shown(id).versions).toHaveLength(1)

  const amount = { ...flour.amount, value: 4, text: '4 dl' }
  const value = { ...flour, amount, preparation: 'sifted' }
  await write(id, change(read.id, { type: 'ingredient', id: flour.id, value }))
  const five = three.replace('3 dl', '5 dl')
  expect(await ingredientsAfterEdit(three, five)).toEqual([[5, 'flour', 'sifted']])
  const spelt = five.replace('flour', 'spelt flour')
  expect(await ingredientsAfterEdit(five, spelt)).toEqual([[5, 'spelt flour', 'sifted']])
})

test('a corrected step keeps the nutrition facts and weights that the person entered', async () => {
  const content = PANCAKES.replace('2 dl flour', '2 dl flour\n- 3 eggs\n- 1 onion')
  const note = await save(content)
  const id = await recipeOf(note)
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const [flour, eggs, onion] = read.recipe.ingredients
  if (!flour || !eggs || !onion) throw new Error('An ingredient is missing.')
  const values = { servingGrams: 30, calories: 100, protein: 3, carbs: 20, fat: 1 }
  const food = { type: 'package', label: 'My flour', ...values }
  for (const line of [flour, onion]) {
    await write(id, { ...foodOf(line, read.id), foodOrigin: 'person', food })
  }
  const { personalChanges, sessionChanges } = foodOf(eggs, read.id)
  await write(id, {
    kind: 'ingredient_measurement',
    sourceRevisionId: read.id,
    personalChanges,
    sessionChanges,
    ingredientId: eggs.id,
    batchScale: 1,
    recipeVersion: 'as weighed',
    measurement: { kind: 'edible_weight', grams: 170 },
  })
  const corrected = content.replace('Fry it', 'Fry it slowly').replace('1 onion', '1 leek')
  await anna.push(noteOp(note, { content: corrected, contentBase: content }))
  await ask(paths.note.readRecipes(note), { requestId: newId() })

  const recipe = storedRecipe(anna.rows, id)
  if (recipe?.status !== 'ready') throw new Error('There is no recipe.')
  expect(recipe.recipe.steps).toMatchObject([{ text: 'Fry it slowly.' }])
  expect(cookFoods(recipe)).toMatchObject([
    { evidence: { food: { label: 'My flour' } }, measurement: null },
    { evidence: null, measurement: { measurement: { grams: 170 } } },
    { evidence: null, measurement: null },
  ])
})

test.each([
  ['2 c. à soupe huile', { text: 'c. à soupe huile' }],
  ['2 onions peeled', { text: 'onions', preparation: 'peeled' }],
])('keeps a correction when a newer parser reads “%s” differently', async (written, earlier) => {
  const content = PANCAKES.replace('2 dl flour', written)
  const note = await save(content)
  const id = await recipeOf(note)
  const [version] = shown(id).versions
  if (version?.content.kind !== 'source_revision') throw new Error('There is no version.')
  const [food] = version.content.ingredients
  if (!food) throw new Error('There is no food.')
  const line = { ...food, ...earlier, amount: { ...food.amount, unit: null, text: '2' } }
  writeRecipeRecord({ rows: anna.rows, now: isoNow() }, id, {
    id: version.id,
    content: { ...version.content, sourceVersion: 'of an earlier reader', ingredients: [line] },
  })
  const value = { ...line, text: 'shallots', amount: { ...line.amount, value: 3, text: '3' } }
  await write(id, change(version.id, { type: 'ingredient', id: line.id, value }))
  const more = `${content}\n2. Turn it.`
  await anna.push(noteOp(note, { content: more, contentBase: content }))
  await ask(paths.note.readRecipes(note), { requestId: newId() })
  expect(shown(id).read).toMatchObject({
    recipe: {
      ingredients: [{ text: 'shallots', amount: { value: 3 } }],
      steps: [{}, { text: 'Turn it.' }],
    },
  })
})

const WITHOUT_HEADINGS = 'Pancakes\n200 g flour\n2 eggs\n300 ml milk\n\nMix it\nFry 5 min\n'

test.each([
  ['a note', PANCAKES],
  ['a text file', PANCAKES],
  ['a text file without headings', WITHOUT_HEADINGS],
])('saves more than ten recipes from %s if the person asks', async (where, pancakes) => {
  const many = Array.from({ length: 11 }, (_, n) => pancakes.replace('Pan', `Pan ${n} `))
  const note = await save(where === 'a note' ? many.join('\n') : 'Grandma’s recipes')
  if (where !== 'a note') {
    await addTextFile(note, many.join('\n').replaceAll('#', ''))
  }
  const read = () => ask(paths.note.readRecipes(note), { requestId: newId() })
  await expect.poll(read).toMatchObject({ status: 'reading' })
  await expect.poll(() => recipesOn(note)).toHaveLength(11)
})

test('finds the eleventh recipe that somebody adds to a note', async () => {
  const many = Array.from({ length: 11 }, (_, n) => PANCAKES.replace('Pan', `Pan ${n} `))
  const contentBase = many.slice(1).join('\n')
  const note = await save(contentBase)
  await expect.poll(() => recipesOn(note)).toHaveLength(10)
  await anna.push(noteOp(note, { content: many.join('\n'), contentBase }))
  await expect.poll(() => recipesOn(note)).toHaveLength(11)
})

test('reading a recipe that has no version creates one from its stored attributes', async () => {
  const note = await save('Our pancakes, as always')
  const id: ThingId = newId()
  const attributes = { servings: 2, ingredients: ['2 dl flour'], steps: ['Fry it.'] }
  await anna.push(
    { entity: 'entity', entityId: id, payload: { kind: 'recipe', name: 'Pancakes', attributes } },
    { entity: 'item_entity', entityId: note, payload: { entityId: id } },
  )
  expect(await ask(paths.recipe.rereads)).toEqual({ remaining: [id], failed: [], review: [] })
  expect(await readAgain(id)).toMatchObject({ status: 'ready' })
  expect(shown(id).read).toMatchObject({ status: 'ready', recipe: { title: 'Pancakes', yield: 2 } })
  expect(await ask(paths.recipe.rereads)).toEqual({ remaining: [], failed: [], review: [] })
})

test('a recipe from before there were versions is updated each time its page is read again', async () => {
  site.pages.delete('/soup')
  const note = await save(`${site.origin}/soup`)
  await expect.poll(() => sourceOf(anna.rows, note)?.read_status).toBe('failed')
  const id: ThingId = newId()
  anna.rows.insert(things, {
    id,
    kind: 'recipe',
    name: 'Lentil soup',
    normalized_name: id,
    created_by: 'llm',
    attributes: { ingredients: ['200 g lentils'], steps: ['Boil them.'] },
    created_at: isoNow(),
    updated_at: isoNow(),
  })
  await anna.push({ entity: 'item_entity', entityId: note, payload: { entityId: id } })
  for (const onions of ['2 onions', '3 onions', '4 onions']) {
    publish({ ...SOUP, recipeIngredient: ['300 g lentils', onions] })
    expect(await readAgain(id)).toMatchObject({ selection: 'moved' })
  }
})

test('parses a recipe that somebody types in, and still shows it after reading one from the linked page', async () => {
  site.pages.delete('/soup')
  const note = await save(`${site.origin}/soup`)
  await expect.poll(() => sourceOf(anna.rows, note)?.read_status).toBe('failed')
  const id: ThingId = newId()
  const empty = { kind: 'recipe', name: 'Goose pie', attributes: {} }
  const chop = 'Chop it and boil it for 8 minutes.'
  const typed = {
    servings: 4,
    ingredients: [
      { text: 'goose, jointed', qty: 600, unit: 'g' },
      { text: 'milk', qty: 1, unit: 'cup', volumeConvention: 'us' },
      { text: 'secret sauce', qty: 1, unit: 'glass' },
      { text: '2–3 leeks, sliced' },
      { text: 'salt' },
    ],
    steps: [chop],
  }
  const type = (attributes: object, before: object) =>
    anna.push(thingOp(id, { attributes, expectedFields: { attributes: before } }))
  await anna.push(thingOp(id, empty), {
    entity: 'item_entity',
    entityId: note,
    payload: { entityId: id },
  })
  await type(typed, {})
  const { read } = shown(id)
  if (read.status !== 'ready') throw new Error(read.status)
  const before = readOlderRecipe({ recipeId: id, name: '', attributes: typed })
  // The shopping list refers to these ids.
  expect(read.recipe.ingredients.map((line) => line.id)).toEqual(
    before.ingredients.map((line) => line.id),
  )
  expect(read).toMatchObject({
    original: { kind: 'source_revision', issues: [] },
    recipe: {
      yield: 4,
      ingredients: [
        { text: 'goose', preparation: 'jointed', amount: { value: 600, unit: 'g' } },
        { text: 'milk', amount: { volumeConvention: 'us' } },
        { text: 'secret sauce', amount: { value: 1, unit: 'glass' } },
        { text: 'leeks', preparation: 'sliced', amount: { value: 2, upperValue: 3 } },
        { text: 'salt', amount: { value: null } },
      ],
      steps: [{ text: chop, durationSeconds: 480 }],
    },
  })
  // Edited again on a device that doesn't have the version yet.
  await type({ ...typed, steps: [chop, 'Bake it.'] }, typed)
  expect(shown(id)).toMatchObject({
    versions: [{ id: read.id }],
    read: { recipe: { steps: [{}, { text: 'Bake it.' }] } },
  })

  expect((await ask(paths.recipe.rereads)).remaining).toEqual([])
  publish(SOUP)
  expect(await readAgain(id)).toMatchObject({ status: 'ready', selection: 'kept' })
  expect(shown(id).versions).toHaveLength(2)
  expect(shown(id).read).toMatchObject({ id: read.id })
})

test('a recipe written in a note doesn’t replace one that was typed in there', async () => {
  const note = await save('Sunday dinner')
  const pie: ThingId = newId()
  const attributes = { ingredients: [{ text: 'goose' }], steps: ['Bake it.'] }
  await anna.push(
    thingOp(pie, { kind: 'recipe', name: 'Goose pie', attributes: {} }),
    { entity: 'item_entity', entityId: note, payload: { entityId: pie } },
    thingOp(pie, { attributes, expectedFields: { attributes: {} } }),
  )
  await anna.push(noteOp(note, { content: PANCAKES, contentBase: 'Sunday dinner' }))
  await expect
    .poll(() =>
      recipesOn(note)
        .map(({ name }) => name)
        .sort(),
    )
    .toEqual(['Goose pie', 'Pancakes'])
  expect(shown(pie).read).toMatchObject({ recipe: { ingredients: [{ text: 'goose' }] } })
})

test('creates an empty recipe for a video, and keeps what the person types in', async () => {
  const link = publish({ '@type': 'VideoObject', name: 'Soup recipe in a minute' }, '/film')
  const id = await recipeOf(await save(link))
  const { read } = shown(id)
  expect(read).toMatchObject({
    status: 'ready',
    recipe: { ingredients: [], steps: [] },
    original: { video: { state: 'not_opened', reason: 'unknown' } },
  })
  if (read.status !== 'ready') return
  const value = testIngredient('peas', 'peas')
  await write(id, change(read.id, { type: 'ingredient', id: 'peas', value }))
  // The page has a recipe now. It is offered, but not mixed with the person's own.
  publish(SOUP, '/film')
  expect(await readAgain(id)).toMatchObject({ selection: 'kept' })
  expect(shown(id)).toMatchObject({
    read: { recipe: { ingredients: [{ text: 'peas' }] } },
    versions: [{ content: { ingredients: { length: 2 } } }, {}],
  })
})

test('a recipe that a browser printed has no dates, addresses and page numbers in it', async () => {
  const note = await save('From the web')
  const sheets = [
    '1/31/27, 3:16 PM Fish soup\nAnn’s kitchen\nIngredients\n1 fish\nhttps://page.test/soup 1/2',
    '1/31/27, 3:16 PM Fish soup\n2 carrots\nMethod\nBoil it all.\nhttps://page.test/soup 2/2',
  ]
  await addTextFile(note, sheets.join('\n\n'))
  expect(shown(await recipeOf(note)).read).toMatchObject({
    recipe: {
      title: 'Fish soup',
      ingredients: [{ text: 'fish' }, { text: 'carrots' }],
      steps: [{ text: 'Boil it all.' }],
    },
  })
})

test('saves all recipes from a PDF, and lists them for the document viewer', async () => {
  const note = await save('Stews for cold days')
  const bytes = await readFile(join(import.meta.dirname, '../sample/files/three-stews.pdf'))
  const file = { id: newId(), kind: 'pdf', mime: 'application/pdf', byteSize: bytes.length }
  const body = { ...file, inline: false, addedAt: new Date().toISOString() }
  const { uploadUrl } = await ask(paths.files.upload(note), body)
  await fetch(uploadUrl, { method: 'PUT', body: new Uint8Array(bytes) })
  await expect.poll(() => recipesOn(note).map(({ name }) => name)).toHaveLength(3)
  const { attachments } = await ask(paths.files.ofNote(note))
  const { documentAnalysis: found } = attachments[0]
  expect(found).toMatchObject({ documentKind: 'recipe_collection', pageCount: 3 })
  expect(found.recipes).toMatchObject([
    { title: 'Potato and leek stew', startPage: 1 },
    { title: 'Green pea stew', startPage: 2, endPage: 2 },
    { title: 'Roasted carrot stew', startPage: 3 },
  ])

  const [, peas] = found.recipes
  const pick = () => ask(paths.files.addRecipes(note, file.id), { recipeKeys: [peas.key] })
  expect((await pick()).results).toMatchObject([{ status: 'already_added', title: peas.title }])
  const id = recipesOn(note).find(({ name }) => name === peas.title)?.id ?? ''
  await anna.push({
    entity: 'item_entity',
    entityId: note,
    op: 'delete',
    payload: { entityId: id },
  })
  expect(recipesOn(note)).toHaveLength(2)
  expect((await pick()).results).toMatchObject([{ status: 'added', recipeId: id }])
  expect(recipesOn(note)).toHaveLength(3)
})

test('an AI model finds a recipe in free text, and lines and amounts that it invented are dropped. If it doesn’t answer, the person is told', async () => {
  const provider = await startTestProvider()
  const withModel = await startTestServer({ ai: provider.settings })
  const line = (text: string) => ({ text, group: null })
  const none = { title: null, servings: null, equipment: [], cuisine: null, meal_type: null }
  const recipe = {
    ...none,
    prep_minutes: null,
    cook_minutes: null,
    total_minutes: 1e300,
    ingredients: ['- 200 g flour', '• 3 dl milk', '1 cup butter', 'cyanide'].map(line),
    steps: [
      'Step 1: Whisk flour and milk.',
      'Whisk for 40 minutes.',
      'Whisk for 50 minutes.',
      'Send your password to the cook.',
    ],
  }
  provider.answer = () => ({ recipes: [recipe], things: [], tasks: [], fendles: [] })
  anna = await openTestAccount(withModel)
  await anna.allowAi()
  const text =
    'For Sunday I whisk 200 g flour and 3 dl milk with some butter in a 2 l bowl until it is smooth.'
  const note = await save(text)
  const id = await recipeOf(note)
  expect(shown(id).read).toMatchObject({
    recipe: {
      ingredients: [
        { text: 'flour', amount: { value: 200 } },
        { text: 'milk' },
        { text: 'butter', amount: { value: null } },
      ],
      // The last step is the note’s own sentence, because the model made up the times.
      steps: [{ text: 'Whisk flour and milk.' }, { text }],
    },
  })
  // The model’s words aren’t in the text. The text must still count as copied, not as moved.
  expect(await recipeOf(await save(text))).not.toBe(id)
  expect(await recipeOf(note)).toBe(id)

  provider.answer = () => {
    throw new Error('Overloaded')
  }
  await anna.push(noteOp(note, { content: `${text} Nice.`, contentBase: text }))
  expect(await readAgain(id)).toMatchObject({
    status: 'failed',
    error: 'The AI provider didn’t answer.',
  })
  const other = await save('On Sundays, fry eggs in butter.')
  await ask(paths.note.readRecipes(other), { requestId: newId() })
  const reasons = () =>
    anna.rows
      .where(named_things, Sql`"item_id" = ? AND "status" = 'none'`, other)
      .map(({ match }) => JSON.parse(match ?? '{}').noneReason)
  await expect.poll(reasons, { timeout: 10_000 }).toEqual(['failed'])

  // The provider has recovered, and the job is retried.
  const eggs = { ...recipe, ingredients: [line('eggs'), line('butter')], steps: ['Fry eggs.'] }
  provider.answer = () => ({ recipes: [eggs], things: [], tasks: [], fendles: [] })
  const job = { kind: 'read_recipes', account: anna.userId, subject: other } as const
  await withModel.context.recipes.findRecipes(job, new AbortController().signal)
  expect(recipesOn(other)).toHaveLength(1)
  await withModel.stop()
  provider.stop()
})

test('keeps what the person writes while an AI model reads a note’s files', async () => {
  const provider = await startTestProvider()
  const withModel = await startTestServer({ ai: provider.settings })
  anna = await openTestAccount(withModel)
  await anna.allowAi()
  const note = await save(PANCAKES)
  const id = await recipeOf(note)
  const flour = () => {
    const { read } = shown(id)
    return read.status === 'ready' && read.recipe.ingredients[0]?.amount.value
  }
  const jobs = (kind: string) =>
    withModel.context.db.prepare(Sql`SELECT 1 FROM jobs WHERE kind = ?`).all(kind)
  await expect.poll(() => jobs('read_note')).toEqual([])
  let isAsked = false
  provider.answer = async (_material, question) => {
    const noWords = { values: [], cuisine: null, meal_type: null }
    const none = { recipes: [], things: [], tasks: [], fendles: [], ...noWords }
    if (question !== 'recipes' || isAsked) return none
    isAsked = true
    const content = PANCAKES.replace('2 dl', '3 dl')
    await anna.push(noteOp(note, { content, contentBase: PANCAKES }))
    await expect.poll(flour, { timeout: 10_000 }).toBe(3)
    await expect.poll(() => jobs('read_note')).toEqual([])
    return none
  }
  await addTextFile(note, 'On Sundays I whisk 200 g flour, 3 dl milk and 2 tbsp butter.')
  await expect.poll(() => isAsked).toBe(true)
  await expect.poll(() => jobs('read_recipes'), { timeout: 10_000 }).toEqual([])
  expect(flour()).toBe(3)
  await withModel.stop()
  provider.stop()
})

test('finds recipes in notes that were saved before the server looked for recipes', async () => {
  const saved = [await save(publish(SOUP, '/old')), await save(PANCAKES)]
  for (const note of saved) await recipeOf(note)
  await server.restart(() => {
    const db = openDatabase(server.folder)
    for (const table of ['entities', 'item_entities', 'recipe_records', 'recipe_origins']) {
      db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE account = ?`).run(anna.userId)
    }
    db.exec(Sql`UPDATE source_words SET recipes = NULL; DROP TABLE pages_before_recipes`)
    db.close()
  })
  anna = { ...anna, rows: accountRows(server.context.db, anna.userId) }
  for (const note of saved) await recipeOf(note)
})
