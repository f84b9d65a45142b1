import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { shownLines } from '@fendles/core/note-text/previewLines'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { importBatchResponseSchema, pairingCodeSchema } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import * as fc from 'fast-check'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { unzip } from '../notes/actions/testUnzip'
import { fendlesOfNote } from '../operations/noteFilings'
import { fendleOp, noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'

const NOTES = 150

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const word = fc.constantFrom(
  'Rome',
  'C#',
  'a_b_c',
  '2*3',
  '5 < 7',
  'café',
  '山',
  '👩‍👧',
  '1.',
  '#tag',
  '- x',
  '"so"',
  '++under++',
  '==light==',
  '**bold**',
  '`code`',
  '[map](https://a.example/b_(c))',
  'https://a.example',
)
const words = fc.array(word, { minLength: 1, maxLength: 6 }).map((parts) => parts.join(' '))
const block = fc.oneof(
  words,
  words.map((text) => `- [ ] ${text}\n- [x] ${text}\n  - [x] inside`),
  words.map((text) => `## ${text}`),
  words.map((text) => `> ${text}\n> more`),
  words.map((text) => `1. ${text}\n2. two`),
  fc.constant('```\n# no heading\n---\n```'),
  fc.constant('| a | b |\n| - | - |\n| 1 | 2 |'),
  fc.constant('one line \nand the _next_'),
  fc.constant('* a\n\n* b\nright =={green}under==\n1. one\n1. two'),
  fc.constant('---'),
)
const name = fc.constantFrom(
  'Travel',
  'travel',
  'AC/DC',
  '..',
  'con',
  'a: "b"',
  '- x',
  'Été',
  'a'.repeat(60),
)
const time = fc
  .date({ min: new Date('2001-01-01'), max: new Date('2026-01-01'), noInvalidDate: true })
  .map((date) => date.toISOString())
const note = fc.record({
  title: fc.option(words),
  blocks: fc.array(block, { minLength: 1, maxLength: 5 }),
  folder: fc.option(fc.array(name, { minLength: 1, maxLength: 4 })),
  others: fc.array(fc.array(name, { minLength: 1, maxLength: 2 }), { maxLength: 2 }),
  createdAt: time,
  isArchived: fc.boolean(),
})

test('exports a library as Markdown and imports it with every word, tick, fendle and date', async () => {
  const seed = Number(process.env.FENDLES_TRUST_SEED ?? Date.now() % 1_000_000)
  const anna = await openTestAccount(server)
  const ben = await openTestAccount(server)
  const madeNotes = await fc.sample(note, { seed, numRuns: NOTES })
  const fendleIds = new Map<string, FendleId>()
  async function fendleAt(names: readonly string[]): Promise<FendleId> {
    const key = JSON.stringify(names)
    const existing = fendleIds.get(key)
    if (existing) return existing
    const parentId = names.length > 1 ? await fendleAt(names.slice(0, -1)) : null
    const id = newId()
    await anna.push(fendleOp(id, { name: names.at(-1), parentId }))
    fendleIds.set(key, id)
    return id
  }
  for (const [
    index,
    { title, blocks, folder, others, createdAt, isArchived },
  ] of madeNotes.entries()) {
    const id = newId()
    const status = isArchived ? 'archived' : 'open'
    // A unique text, so that no note counts as a duplicate of another.
    const content = [...blocks, `Note ${index}`].join('\n\n')
    const payload = { title, content, source: 'text', status }
    await anna.push(noteOp(id, payload, { clientUpdatedAt: createdAt }))
    for (const names of [...(folder ? [folder] : []), ...others]) {
      const categoryId = await fendleAt(names)
      await anna.push({ entity: 'item_category', entityId: id, payload: { categoryId } })
    }
  }

  const archive = await anna.ask(`${paths.me.export}?format=markdown`)
  const files = unzip(Buffer.from(await archive.arrayBuffer()))
  await sendNotes(ben, files)
  const library = libraryOf(anna)
  expect(libraryOf(ben), `seed ${seed}`).toEqual(library)
  // Notes that were exported from this library aren't imported into it again.
  await sendNotes(anna, files)
  expect(libraryOf(anna), `seed ${seed}`).toEqual(library)
})

/** Uploads exported notes as the import page does when somebody chooses the archive's folder "Notes". */
async function sendNotes(person: TestAccount, files: Record<string, string>): Promise<void> {
  const post = (path: string, body: object) => person.ask(path, { method: 'POST', body })
  const { code } = pairingCodeSchema.parse(
    await (await post(paths.imports.pairingCodes, {})).json(),
  )
  const found = Object.entries(files).filter(([path]) => /^Notes\/.*\.md$/.test(path))
  const sent = found.map(([path, text]) => {
    const folders = path.split('/').slice(1)
    return { text, title: folders.pop()?.replace(/\.md$/, ''), folder: folders.join('/') }
  })
  const answer = await post(paths.imports.upload, { code, notes: sent })
  if (!answer.ok) throw new Error(await answer.text())
  const { id } = await (await person.ask(paths.imports.latest)).json()
  await post(paths.imports.commit(id), { folderCategories: true })
  const status = async () => {
    const batch = await (await person.ask(paths.imports.batch(id))).json()
    return importBatchResponseSchema.parse(batch).batch.status
  }
  await expect.poll(status).toBe('completed')
}

/** What a person sees of their notes, in an order that is the same for both libraries. */
function libraryOf({ rows }: TestAccount) {
  const byId = new Map(rows.where(fendles, Sql`"deleted_at" IS NULL`).map((row) => [row.id, row]))
  const namesTo = (id: FendleId | null): string[] => {
    const fendle = id && byId.get(id)
    return fendle ? [...namesTo(fendle.parent_id), fendle.name] : []
  }
  return rows
    .where(notes, Sql`"deleted_at" IS NULL`)
    .map((row) => ({
      title: row.title,
      // Ignores the space that keyboards leave at the end of a line.
      lines: shownLines(row.content).map((line) => ({ ...line, text: line.text.trimEnd() })),
      // Notes without a fendle are in the Inbox after the import.
      fendles: fendlesOfNote({ rows }, row.id)
        .map((id) => namesTo(id).join('\n'))
        .filter((path) => path !== 'Inbox')
        .sort(),
      status: row.status,
      createdAt: row.created_at.slice(0, 23),
      changedAt: row.client_updated_at.slice(0, 23),
    }))
    .sort((a, b) => (JSON.stringify(a.lines.at(-1)) < JSON.stringify(b.lines.at(-1)) ? -1 : 1))
}
