import { isoNow } from '@fendles/core/dates/rowTime'
import { noteHeaderText } from '@fendles/core/export/noteHeader'
import { newId } from '@fendles/core/ids/recordId'
import { noteAddress } from '@fendles/core/links/noteLinks'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startTestProvider } from '../ai/testProvider'
import { noteOp } from '../operations/testAccount'
import { openSharer } from '../sharing/testSharers'
import { import_batches, import_notes } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'
import { purgeImports } from './purgeImports'
import { openImporter, upload } from './testImporter'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
afterEach(() => {
  vi.useRealTimers()
  server.context.db.exec(Sql`DELETE FROM guesses`)
})

const madeAt = '2021-04-05T06:07:08.000000Z'

test('keeps notes waiting until they are reviewed, and imports them with dates and folders', async () => {
  const anna = await openImporter(server)
  await anna.fendle('kitchen')
  expect(await anna.latest()).toBeNull()
  const id = await anna.receive(
    { text: 'Rye and **water**', title: 'Bread', folder: 'Kitchen/Baking', createdAt: madeAt },
    { text: 'Pack\n- [x] socks', title: '../../x', folder: '../../inbox/Trips' },
    { text: '<script>alert(1)</script>', folder: 'KITCHEN' },
    { text: 'Call the plumber' },
    { text: '  ', title: 'Untitled' },
  )
  expect(await anna.batch(id)).toEqual({
    batch: {
      id,
      status: 'staged',
      createdAt: expect.any(String),
      counts: { staged: 4, duplicates: 0, imported: 0, skippedEmpty: 1 },
    },
    folders: [
      { name: '', count: 1 },
      { name: 'KITCHEN', count: 1 },
      { name: 'Kitchen/Baking', count: 1 },
      { name: 'inbox/Trips', count: 1 },
    ],
    preview: [
      { id: expect.any(String), title: 'Bread', excerpt: 'Rye and water' },
      { id: expect.any(String), title: '../../x', excerpt: expect.stringContaining('Pack') },
      { id: expect.any(String), title: '<script>alert(1)</script>', excerpt: '' },
      { id: expect.any(String), title: 'Call the plumber', excerpt: '' },
    ],
  })
  expect(anna.rows.where(notes, Sql`TRUE`)).toEqual([])

  expect(await anna.commit(id)).toBe(202)
  const imported = await anna.imported(id)
  const places = imported.map((note) => [note.content, ...anna.fendleNamesOf(note.id)])
  expect(places.sort()).toEqual([
    ['<script>alert(1)</script>', 'kitchen'],
    ['Call the plumber', 'Inbox'],
    ['Pack\n- [x] socks', 'Trips'],
    ['Rye and **water**', 'Baking'],
  ])
  const [bread] = imported.filter(({ title }) => title === 'Bread')
  const times = { created_at: madeAt, client_updated_at: madeAt }
  expect(bread).toMatchObject({ ...times, source: 'import', classification_status: 'classified' })
  const parents = anna.rows
    .where(fendles, Sql`TRUE`)
    .map(({ name, parent_id }) => [name, parent_id])
  const kitchen = anna.rows.where(fendles, Sql`"name" = ?`, 'kitchen')[0]?.id
  expect(new Map(parents as [string, string][])).toEqual(
    new Map([
      ['Inbox', null],
      ['kitchen', null],
      ['Trips', null],
      ['Baking', kitchen],
    ]),
  )
  expect(anna.rows.where(import_notes, Sql`TRUE`)).toEqual([])
})

const header = {
  createdAt: madeAt,
  changedAt: madeAt,
  link: null,
  isArchived: true,
  isTitled: true,
  fendles: [['Travel', 'Rome/Lazio'], ['Food']],
}

test('leaves out notes that the library already has, even if they were added after the upload', async () => {
  const anna = await openImporter(server)
  const milk = await anna.note('Milk')
  await anna.note(`Buy <b>fresh</b> [milk](${noteAddress(milk)})`)
  await anna.note('From [a farm]\n\n[a farm]: https://farm.example')
  await anna.note('Oat\tflakes')
  await anna.note('By [the\nsea](https://sea.example)')
  await anna.note('Oat\u00a0bread')
  await anna.note('- [X] Flour')
  await anna.note('## 1\\. Rye')
  await anna.note('|a|\n|-|\nC++中')
  const exported = [
    { text: 'Milk\n' },
    { text: 'Buy \\<b>fresh\\</b> [milk](Milk.md)' },
    { text: 'From [a farm](https://farm.example)\n\n[a farm]: https://farm.example\n' },
    { text: `${noteHeaderText(header)}Oat&#9;flakes\n` },
    { text: 'By [the\nsea](https://sea.example)' },
    { text: `${noteHeaderText(header)}Oat\u00a0bread\n` },
    { text: `${noteHeaderText(header)}- [x] Flour\n` },
    { text: `${noteHeaderText(header)}## 1. Rye\n` },
    { text: '|a|\n|-|\nC++中' },
  ]
  const sent = [...exported, { text: 'Eggs' }, { text: ' Eggs ' }, { text: 'Flour' }]
  const id = await anna.receive(...sent, { text: 'Milk', title: 'Shop' })
  expect((await anna.latest())?.counts).toMatchObject({ staged: 3, duplicates: 10 })
  await anna.note('Flour')
  await anna.commit(id)
  expect((await anna.imported(id)).map(({ title, content }) => [title, content])).toEqual([
    [null, 'Eggs'],
    ['Shop', 'Milk'],
  ])
  expect((await anna.latest())?.counts).toMatchObject({ staged: 2, duplicates: 11, imported: 2 })
  await anna.receive(...sent)
  expect((await anna.latest())?.counts).toMatchObject({ staged: 0, duplicates: 12 })
})

test('adds the link of a heading to notes that an earlier import had left without it', async () => {
  const anna = await openImporter(server)
  const heading = (name: string) => ({ text: `# [${name}](https://${name}.example)\n\nTo read` })
  const first = await anna.receive({ text: '# Rome\n\nTo read' }, { text: '# Oslo\n\nTo read' })
  await anna.commit(first)
  const before = await anna.imported(first)
  const again = await anna.receive(heading('Rome'), heading('Oslo'))
  expect((await anna.latest())?.counts).toMatchObject({ staged: 2, duplicates: 0 })
  await anna.commit(again)
  expect(await anna.imported(again)).toEqual([])
  expect((await anna.latest())?.counts).toMatchObject({ staged: 2, imported: 2 })
  expect((await anna.imported(first)).map(({ id, source_url }) => [id, source_url])).toEqual(
    before.map(({ id, title }) => [id, `https://${title}.example`]),
  )
  await anna.receive(heading('Rome'))
  expect((await anna.latest())?.counts).toMatchObject({ staged: 0, duplicates: 1 })
})

test('keeps notes that look alike in each of their folders, and makes fendles in the order of the folders', async () => {
  const anna = await openImporter(server)
  const trips = ['Rome', 'Paris', 'Oslo'].map((trip, year) => ({
    text: '- [ ] Socks',
    title: 'Packing list',
    folder: `Travel/${trip}`,
    createdAt: madeAt.replace('2021', `202${year}`),
  }))
  const id = await anna.receive(...trips, ...trips)
  expect((await anna.latest())?.counts).toMatchObject({ staged: 3, duplicates: 3 })
  await anna.commit(id)
  const lists = await anna.imported(id)
  const places = lists.map((note) => [note.created_at.slice(0, 4), ...anna.fendleNamesOf(note.id)])
  expect(places.sort()).toEqual([
    ['2020', 'Rome'],
    ['2021', 'Paris'],
    ['2022', 'Oslo'],
  ])
  const inOrder = { order: Sql`"sort_order"`, limit: 9 }
  const made = anna.rows.first(fendles, inOrder, Sql`"parent_id" IS NOT NULL`)
  expect(made.map(({ name }) => name)).toEqual(['Rome', 'Paris', 'Oslo'])
})

test('finds the recipes in imported notes', async () => {
  const anna = await openImporter(server)
  await anna.allowAi()
  const text = 'Ingredients\n- 200 g flour\n- 2 eggs\n\nMethod\n1. Mix everything.'
  await anna.commit(await anna.receive({ text, title: 'Pancakes' }, { text: 'Call the plumber' }))
  const recipes = () => anna.rows.where(things, Sql`"kind" = 'recipe'`).map(({ name }) => name)
  await expect.poll(recipes).toEqual(['Pancakes'])
})

test('lists every upload with notes that haven’t been imported', async () => {
  const anna = await openImporter(server)
  const first = await anna.receive({ text: 'Milk' })
  const second = await anna.receive({ text: 'Eggs' })
  await anna.receive({ text: ' ' })
  const open = async () => (await anna.open()).map(({ id }) => id)
  expect(await open()).toEqual([second, first])
  await anna.commit(first)
  await anna.imported(first)
  expect(await open()).toEqual([second])
})

test('discards a batch that the person doesn’t want, unless its import has begun', async () => {
  const anna = await openImporter(server)
  const [unwanted, wanted] = [
    await anna.receive({ text: 'Rome' }),
    await anna.receive({ text: 'Oslo' }),
  ]
  const discard = async (id: string) =>
    (await anna.ask(paths.imports.batch(id), { method: 'DELETE' })).status
  expect(await discard(unwanted)).toBe(200)
  expect((await anna.open()).map(({ id }) => id)).toEqual([wanted])
  await anna.commit(wanted)
  expect(await discard(wanted)).toBe(404)
  expect(await anna.imported(wanted)).toHaveLength(1)
})

test('imports each note once if two devices start the same import', async () => {
  const anna = await openImporter(server)
  const sent = Array.from({ length: 1500 }, (_, n) => ({ text: `Note ${n}`, title: 'Untitled' }))
  const id = await anna.receive(...sent)
  expect(await Promise.all([anna.commit(id), anna.commit(id, false)])).toEqual([202, 202])
  expect(await anna.imported(id)).toHaveLength(1500)
  expect(await anna.commit(id)).toBe(202)
  expect(await anna.latest()).toMatchObject({ status: 'completed', counts: { imported: 1500 } })
  expect(anna.rows.where(notes, Sql`TRUE`)).toHaveLength(1500)
})

test('puts an exported note back on all its fendles, but only if “Turn folders into fendles” is on', async () => {
  const note = { text: `${noteHeaderText(header)}# Carbonara\n\nNo cream` }
  for (const [makesFendles, names] of [
    [true, ['Food', 'Rome/Lazio']],
    [false, []],
  ] as const) {
    const anna = await openImporter(server)
    const id = await anna.receive(note)
    await anna.commit(id, makesFendles)
    const [imported] = await anna.imported(id)
    expect(imported).toMatchObject({ title: 'Carbonara', content: 'No cream', status: 'archived' })
    expect(anna.fendleNamesOf(imported?.id ?? newId())).toEqual(names)
  }
})

test('doesn’t share a note whose folder has the name of a shared fendle', async () => {
  const anna = await openImporter(server)
  const mia = await openSharer(server, 'mia')
  const trips = await anna.fendle('Trips')
  const share = { method: 'POST', body: { email: mia.email, role: 'reader' } }
  expect((await anna.ask(paths.sharing.shares('fendle', trips), share)).status).toBe(200)
  const id = await anna.receive({ text: 'Surprise for Mia', folder: 'Trips/Rome' })
  await anna.commit(id)
  await anna.imported(id)
  const rome = anna.rows.where(fendles, Sql`"name" = ?`, 'Rome')[0]
  expect(anna.rows.find(fendles, rome?.parent_id ?? '')?.name).toBe('Trips 2')
})

test('accepts a code for one upload within ten minutes, until a new code replaces it', async () => {
  const anna = await openImporter(server)
  const send = async (code: string) =>
    (await upload(server, { code, notes: [{ text: 'a' }] })).status
  const { code: first } = await anna.newCode()
  const { code, issuedAt, expiresAt } = await anna.newCode()
  expect(Date.parse(expiresAt) - Date.parse(issuedAt)).toBe(600_000)
  expect(await send(first)).toBe(404)
  // Neither checking the code nor an aborted upload uses it up.
  expect((await upload(server, { code })).status).toBe(200)
  const half = `{"code":"${code}","notes":[{"text":"${'a'.repeat(100)}"},`
  expect((await upload(server, half)).status).toBe(400)
  expect(await anna.latest()).toBeNull()
  const typed = ` ${code.slice(0, 4)}-${code.slice(4).toLowerCase()}`
  expect(await Promise.all([send(typed), send(code)]).then((all) => all.sort())).toEqual([200, 404])
  expect(Date.parse((await anna.latest())?.createdAt ?? '')).toBeGreaterThanOrEqual(
    Date.parse(issuedAt),
  )
  const { code: late } = await anna.newCode()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 601_000 })
  expect(await send(late)).toBe(404)
})

test('makes people wait after four wrong codes', async () => {
  const guess = async () => (await upload(server, { code: newId(), notes: [] })).status
  const answers = []
  for (let guesses = 0; guesses < 8; guesses++) answers.push(await guess())
  expect(answers).toEqual([404, 404, 404, 404, 429, 429, 429, 429])
})

test('doesn’t allow more guesses to somebody who has a valid code', async () => {
  // On a busy machine, the one-second wait before the next guess could already be over.
  vi.useFakeTimers({ toFake: ['Date'] })
  const anna = await openImporter(server)
  const { code: valid } = await anna.newCode()
  const answers = []
  for (const code of [newId(), newId(), newId(), valid, newId()]) {
    answers.push((await upload(server, { code, notes: [{ text: 'a' }] })).status)
  }
  expect(answers).toEqual([404, 404, 404, 200, 429])
})

test('refuses uploads that are too large, and names the note if one is too long', async () => {
  const anna = await openImporter(server)
  const { code } = await anna.newCode()
  const notes = [{ text: 'word '.repeat(900_000), title: 'Log' }]
  const tooLong = await upload(server, { code, notes })
  expect([tooLong.status, await tooLong.text()]).toEqual([413, expect.stringContaining('“Log”')])
  const many = Array.from({ length: 23 }, (_, n) => ({ text: `${n}${'x'.repeat(3e6)}` }))
  expect((await upload(server, { code, notes: many })).status).toBe(413)
  expect(await anna.latest()).toBeNull()
  expect((await upload(server, { code, notes: many.slice(3) })).status).toBe(200)
})

test('gives no access to other people’s notes', async () => {
  const [anna, ben] = [await openImporter(server), await openImporter(server)]
  const id = await anna.receive({ text: 'Mine' })
  expect((await ben.ask(paths.imports.batch(id))).status).toBe(404)
  expect(await ben.commit(id)).toBe(404)
  expect(await ben.latest()).toBeNull()
})

test('deletes a batch after seven days if nobody has imported it', async () => {
  const anna = await openImporter(server)
  await anna.receive({ text: 'Old' })
  const purge = async (days: number) => {
    await purgeImports(server.context.db, Date.now() + days * 86_400_000, () => false)
    return anna.rows.where(import_notes, Sql`TRUE`).length
  }
  expect([await purge(6), await purge(8)]).toEqual([1, 0])
  expect(await anna.latest()).toBeNull()
})

test('imports a note once if it was sent twice, even if both batches are imported together', async () => {
  const anna = await openImporter(server)
  const many = Array.from({ length: 100 }, (_, n) => ({ text: `Note ${n}` }))
  const ids = [await anna.receive(...many), await anna.receive(...many)]
  for (const id of ids) await anna.commit(id)
  for (const id of ids) await anna.imported(id)
  expect(anna.rows.idsWhere(notes, Sql`TRUE`)).toHaveLength(100)
})

test('imports an expired batch completely if the import starts while expired batches are being deleted', async () => {
  const anna = await openImporter(server)
  const many = (length: number) => Array.from({ length }, (_, n) => ({ text: `Note ${n}` }))
  const ids = [await anna.receive(...many(300)), await anna.receive(...many(3000))]
  const created_at = isoNow(new Date(Date.now() - 8 * 86_400_000))
  for (const id of ids) anna.rows.update(import_batches, id, { created_at })
  const purging = purgeImports(server.context.db, Date.now(), () => false)
  const [remaining = ''] = anna.rows.idsWhere(import_batches, Sql`TRUE`)
  await anna.commit(remaining)
  await purging
  const imported = () => anna.rows.idsWhere(notes, Sql`"import_id" = ?`, remaining).length
  await expect.poll(imported).toBe(3000)
})

test('chooses fendles for imported notes by their words, without asking a model', async () => {
  const model = await startTestProvider()
  const materials: string[] = []
  model.answer = (material) => {
    materials.push(material)
    return {}
  }
  const withModel = await startTestServer({ ai: model.settings })
  const anna = await openImporter(withModel)
  const bread = await anna.fendle('Bread')
  const loaf = (n: number) => `Rye flour, sourdough starter and a hot oven, loaf ${n}`
  for (let n = 0; n < 8; n++) await anna.note(loaf(n), bread)
  await anna.allowAi()
  const id = await anna.receive({ text: loaf(20) }, { text: 'Ask the doctor about the knee' })
  await anna.commit(id)
  const imported = await anna.imported(id)
  const places = () => imported.map((note) => anna.fendleNamesOf(note.id))
  await expect.poll(places).toEqual([['Bread'], ['Inbox']])
  expect(materials.join()).not.toMatch(/loaf 20|knee/)
  await anna.outcomes(noteOp(newId(), { content: 'A typed one', source: 'text' }))
  await expect.poll(() => materials.join()).toContain('A typed one')
  await withModel.stop()
  model.stop()
})
