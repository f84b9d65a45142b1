import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments, note_related, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { delete_suggestions, merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { fendlesOfNote } from '../operations/noteFilings'
import {
  fendleOp,
  minutesFromNow,
  noteOp,
  openTestAccount,
  type TestAccount,
  type TestOp,
  thingOp,
} from '../operations/testAccount'
import { ensureSampleLibrary } from '../sample/sampleLibrary'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'

let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

async function write(content: string, more: object = {}): Promise<NoteId> {
  const id = newId()
  await anna.push(noteOp(id, { content, source: 'text', ...more }))
  return id
}

async function refresh(id: string): Promise<number> {
  return (await anna.ask(paths.note.refreshRelated(idFrom(id)), { method: 'POST' })).status
}

function relatedOf(id: string) {
  return anna.rows
    .where(note_related, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
    .sort((a, b) => (a.rank ?? 0) - (b.rank ?? 0))
    .map(({ related_id, reason_type, reason_label }) => [related_id, reason_type, reason_label])
}

function suggestedMerges() {
  return anna.rows
    .where(merge_suggestions, Sql`"deleted_at" IS NULL AND "status" = 'pending'`)
    .map((row) => [row.primary_item_id, row.candidate_item_id])
}

const SOUND = {
  recordedAt: minutesFromNow(0),
  durationMs: 5,
  peaks: [],
  liveWords: 'none',
  liveWordsEndMs: null,
  noteIsDraft: false,
}
const LONG = 'The plumber comes on the first floor only before eight.'

test.each([
  [
    'notes with a link to the same page are duplicates',
    'Read https://a.example/b?utm_source=x',
    'On https://a.example/b/',
    'duplicate',
  ],
  [
    'notes with a short and a long link to the same post are duplicates',
    'Watch https://youtu.be/dQw4w9WgXcQ',
    'On https://www.youtube.com/watch?v=dQw4w9WgXcQ',
    'duplicate',
  ],
  [
    'notes with links to the same home page aren’t related',
    'See https://a.example',
    'Buy at https://a.example',
    undefined,
  ],
  ['notes with the same text are duplicates', LONG, ` ${LONG}\n`, 'duplicate'],
  [
    'notes that share two names have the same topic',
    'Ask Mats and Katrin about cheese',
    'Lunch with Katrin, and Mats too',
    'same_topic',
  ],
  [
    'notes that share one name aren’t related',
    'Ask Mats about cheese',
    'The concert: with Mats',
    undefined,
  ],
  [
    'notes that only share ordinary words aren’t related',
    'Cushions on the floor, blue',
    'Sorted on the floor: a blue box',
    undefined,
  ],
  [
    'words that begin sentences aren’t taken for names',
    'Bicycles. Benches. Rain',
    'Bicycles! Benches! Rain!',
    undefined,
  ],
])('%s', async (_name, one, other, reason) => {
  const [a, b] = [await write(one), await write(other)]
  await refresh(a)
  expect(relatedOf(a).map(([id, type]) => [id, type])).toEqual(reason ? [[b, reason]] : [])
  expect(relatedOf(b)).toHaveLength(reason ? 1 : 0)
})

test('relates notes on the same fendle that share one name, and any notes that share a thing', async () => {
  const [garden, pear] = [newId(), newId()]
  const [a, b, c] = [
    await write('A ladder from Bertil'),
    await write('Ask Bertil, he knows'),
    await write('Prune it in March'),
  ]
  const onGarden = (id: string) => ({
    entity: 'item_category',
    entityId: id,
    payload: { categoryId: garden, assignedBy: 'user' },
  })
  await anna.push(fendleOp(garden, { name: 'Garden' }), onGarden(a), onGarden(b))
  await anna.push(
    thingOp(pear, { name: 'Pear tree', kind: 'product' }),
    link(a, pear),
    link(c, pear),
  )
  // Changes to fendles and links update related notes automatically, as changes to text do.
  await expect
    .poll(() => relatedOf(a))
    .toEqual([
      [c, 'shared_thing', 'Pear tree'],
      [b, 'same_topic', 'Bertil'],
    ])
})

test('relates notes on the same fendle whose titles share a subject, but ignores words such as “meeting” and “notes”', async () => {
  const fendle = newId()
  await anna.push(fendleOp(fendle, { name: 'Kitchen' }))
  const titles = ['Apple cake', 'Pie with apples', 'Meeting notes', 'Notes of a meeting']
  const ids: string[] = []
  for (const title of titles) {
    const id = await write('Two apples', { title })
    ids.push(id)
    await anna.push({ entity: 'item_category', entityId: id, payload: { categoryId: fendle } })
  }
  const [cake = '', pie = '', meeting = ''] = ids
  await refresh(cake)
  await refresh(meeting)
  expect(relatedOf(cake)).toEqual([[pie, 'same_topic', '']])
  expect(relatedOf(meeting)).toEqual([])
})

test('two notes that a person links are related until the person marks them as unrelated', async () => {
  const [a, b] = [await write(`${LONG} One`), await write(`${LONG} Two`)]
  const pair = (kind: string): TestOp => ({
    entity: 'note_pair',
    entityId: a,
    payload: { otherItemId: b, kind },
  })
  await anna.push(pair('linked'))
  await expect
    .poll(() => [relatedOf(a), relatedOf(b)])
    .toEqual([[[b, 'linked', '']], [[a, 'linked', '']]])
  await anna.push(pair('not_related'))
  await expect.poll(() => [relatedOf(a), relatedOf(b)]).toEqual([[], []])
})

test('keeps the reason why two notes are related when a person links them', async () => {
  const [a, b] = [await write(LONG), await write(LONG)]
  const payload = { otherItemId: b, kind: 'linked' }
  await anna.push({ entity: 'note_pair', entityId: a, payload })
  await refresh(a)
  expect(relatedOf(a)).toEqual([[b, 'duplicate', '']])
})

test('finds no related notes before the person allows AI', async () => {
  await anna.allowAi('declined')
  const [a] = [await write(LONG), await write(LONG)]
  expect(await refresh(a)).toBe(403)
  expect(relatedOf(a)).toEqual([])
  await anna.allowAi()
  await expect.poll(() => relatedOf(a)).toHaveLength(1)
})

test('suggests merging two equal notes until one changes or the person declines', async () => {
  const [a, b] = [await write(LONG), await write(LONG)]
  await refresh(b)
  expect(suggestedMerges()).toEqual([[a, b]])
  await anna.push(noteOp(b, { content: 'Something else', contentBase: LONG }))
  await expect.poll(suggestedMerges).toEqual([])
  await anna.push(noteOp(b, { content: LONG, contentBase: 'Something else' }))
  await expect.poll(suggestedMerges).toEqual([[a, b]])

  const [{ id = '' } = {}] = anna.rows.where(merge_suggestions, Sql`TRUE`)
  await anna.push({ entity: 'merge_decision', entityId: id, payload: { status: 'dismissed' } })
  await refresh(a)
  await refresh(b)
  expect(suggestedMerges()).toEqual([])

  // The person made this copy of `a`, so merging these two isn't suggested.
  const copy = newId()
  const body = { id: copy, content: LONG, title: null }
  await anna.ask(paths.note.duplicate(a), { method: 'POST', body })
  await refresh(copy)
  expect(relatedOf(copy)).toHaveLength(2)
  expect(suggestedMerges()).toEqual([[b, copy]])
})

test('doesn’t suggest merging two equal checklists', async () => {
  const list = '- [ ] Passports\n- [ ] Chargers, one each\n- [ ] Ear plugs'
  await refresh(await write(list, { title: 'Packing' }))
  const second = await write(list, { title: 'Packing' })
  await refresh(second)
  expect(relatedOf(second)).toHaveLength(1)
  expect(suggestedMerges()).toEqual([])
})

test('merging moves everything from the other note, and undo moves it back', async () => {
  const [a, b] = [await write(LONG), await write(LONG, { title: 'Plumber' })]
  const [home, inner, task, sound, file] = [newId(), newId(), newId(), newId(), newId()]
  await anna.push(
    fendleOp(home, { name: 'Home' }),
    { entity: 'item_category', entityId: b, payload: { categoryId: home } },
    thingOp(task, { name: 'Call him', kind: 'task' }),
    link(b, task),
    noteOp(inner, { content: 'Inside', source: 'text', parentItemId: b }),
    { entity: 'recording', entityId: sound, payload: { itemId: b, ...SOUND } },
  )
  const picture = { id: file, kind: 'image', mime: 'image/png', byteSize: 3, inline: false }
  const body = { ...picture, addedAt: new Date().toISOString() }
  const announced = await anna.ask(paths.files.upload(b), { method: 'POST', body })
  const { uploadUrl } = await announced.json()
  await fetch(uploadUrl, { method: 'PUT', body: 'abc' })
  await refresh(a)
  // Wait until the server has filed the new notes, because `state` contains their fendles.
  const unfiled = Sql`"classification_status" = 'pending' AND "deleted_at" IS NULL`
  await expect.poll(() => anna.rows.where(notes, unfiled)).toEqual([])

  const state = () => ({
    texts: [a, b].map((id) => {
      const note = anna.rows.find(notes, id)
      return note?.deleted_at === null ? [note.title, note.content] : null
    }),
    fendles: fendlesOfNote(anna, a),
    task: anna.rows.where(thingLinks, Sql`"deleted_at" IS NULL`).map(({ item_id }) => item_id),
    inner: anna.rows.find(notes, inner)?.parent_item_id,
    sound: anna.rows.find(recordings, sound)?.item_id,
    file: [anna.rows.find(attachments, file), server.context.files.find(anna.userId, file)].map(
      (one) => one && ('noteId' in one ? one.noteId : one.item_id),
    ),
  })
  const before = state()
  const [suggestion] = anna.rows.where(merge_suggestions, Sql`TRUE`)
  const id = suggestion?.id ?? ''
  await anna.push({ entity: 'merge_decision', entityId: id, payload: { status: 'accepted' } })
  expect(state()).toEqual({
    texts: [['Plumber', LONG], null],
    fendles: [home],
    task: [a],
    inner: a,
    sound: a,
    file: [a, a],
  })
  await anna.push({ entity: 'merge_decision', entityId: id, payload: { status: 'pending' } })
  expect(state()).toEqual(before)
})

test('suggests deleting a note only if it has been empty for a day and isn’t waiting for files', async () => {
  const clientUpdatedAt = minutesFromNow(-25 * 60)
  const [empty, fresh, forFiles] = [newId(), newId(), newId()]
  const old = { clientUpdatedAt }
  await anna.push(
    noteOp(empty, { content: '', source: 'text' }, old),
    noteOp(fresh, { content: '', source: 'text' }),
    // A note that was created only for its files contains a single space character.
    noteOp(forFiles, { content: ' ', source: 'text' }, old),
  )
  const proposed = () =>
    anna.rows.where(delete_suggestions, Sql`"deleted_at" IS NULL`).map(({ item_id }) => item_id)
  await expect.poll(proposed).toEqual([empty])
  await anna.push(noteOp(empty, { content: 'Not any more', contentBase: '' }))
  await expect.poll(proposed).toEqual([])
})

test('relates notes in the sample library only for clear reasons', async () => {
  const { userId } = await ensureSampleLibrary(server, new Date())
  const rows = accountRows(server.context.db, userId)
  const nameOf = (id: string) => {
    const note = rows.find(notes, id)
    return (note?.title ?? note?.content ?? '').replace(/:\d{2,}/, '').slice(0, 30)
  }
  const changesLeft = () =>
    server.context.db.prepare(Sql`SELECT count(*) AS n FROM related_changes WHERE account = ?`)
  await expect.poll(() => changesLeft().get(userId)?.n).toBe(0)
  const found = rows
    .where(note_related, Sql`"deleted_at" IS NULL AND "item_id" < "related_id"`)
    .map(
      (row) =>
        `${nameOf(row.item_id)} ~ ${nameOf(row.related_id)}: ${row.reason_label || row.reason_type}`,
    )
  // After changing a rule, read these as a person would and check whether they make sense.
  expect(found.sort()).toMatchInlineSnapshot(`
    [
      "A speech for Mamma ~ Call Mamma: Mamma",
      "A speech for Mamma ~ Mamma’s knee is better, the ne: Mamma",
      "A speech for Mamma ~ Print the photographs for Mamm: Mamma",
      "A speech for Mamma ~ Where we could celebrate: Mamma turns seventy",
      "Ask Petter for the drainage dr ~ Studio meeting: Petter",
      "Bertil says the pear is a **Gr ~ House meeting, the short versi: Bertil",
      "Bertil says the pear is a **Gr ~ Return Bertil’s ladder: Bertil",
      "Bertil says the pear is a **Gr ~ Window sill, week 3: Bertil",
      "Besuch aus Hamburg ~ One can sleep in the lighthous: Katrin",
      "Book Tove’s vaccination ~ Tove’s dictionary: Tove",
      "Book Tove’s vaccination ~ Who needs what this week: Tove",
      "Book circle ~ Pencil in the margins: The Island Year",
      "Cargo bike: new brake pads fro ~ Cargo bike, all the numbers: Cargo",
      "Feed Gunnar ~ Gunnar has smelled of apples s: Gunnar",
      "For the talk with Lovisa: her  ~ Studio meeting: Lovisa",
      "Freeze soup flat, in bags, lik ~ Soup in the freezer: duplicate",
      "House meeting, the short versi ~ Window sill, week 3: Bertil",
      "Lisbon, loosely ~ Da Inês: Inês",
      "Lisbon, loosely ~ Train and ferry, booked: Cacilhas",
      "Lot 43, how everything works ~ Bertil says the pear is a **Gr: Bertil",
      "Lot 43, how everything works ~ House meeting, the short versi: Bertil",
      "Lot 43, how everything works ~ Return Bertil’s ladder: Bertil",
      "Lot 43, how everything works ~ Window sill, week 3: Bertil",
      "Lovisa says we have to ~ Studio meeting: Lovisa",
      "Mamma’s knee is better, the ne ~ Call Mamma: Mamma",
      "Mamma’s knee is better, the ne ~ Print the photographs for Mamm: Mamma",
      "North, all of it by train and  ~ Besuch aus Hamburg: Katrin",
      "North, all of it by train and  ~ One can sleep in the lighthous: Katrin",
      "Pick up the parcel for Samira ~ Besuch aus Hamburg: Samira",
      "Português, lição 7 ~ Da Inês: Inês",
      "Português, lição 7 ~ Lisbon, loosely: Inês",
      "Print the photographs for Mamm ~ Call Mamma: Mamma",
      "Return Bertil’s ladder ~ Straw under the strawberries b: Bertil",
      "Return Bertil’s ladder ~ Window sill, week 3: Bertil",
      "Samira’s muhammara · محمرة ~ Plumber that Samira likes: cal: Samira",
      "Soil, bed by bed ~ Bertil says the pear is a **Gr: Bertil",
      "Soil, bed by bed ~ Lot 43, how everything works: Bertil",
      "Soil, bed by bed ~ Return Bertil’s ladder: Bertil",
      "Soil, bed by bed ~ Straw under the strawberries b: Bertil",
      "Soil, bed by bed ~ Window sill, week 3: Bertil",
      "Soup in the freezer ~ Red lentil soup that everyone : same_topic",
      "The man at the library desk re ~ Book circle: The Island Year",
      "The man at the library desk re ~ Pencil in the margins: The Island Year",
      "The starter’s name is Gunnar.  ~ Feed Gunnar: Gunnar",
      "The starter’s name is Gunnar.  ~ Gunnar has smelled of apples s: Gunnar",
      "This week, no excuses ~ Studio meeting: Farid",
      "This week’s dinners ~ Red lentil soup that everyone : same_topic",
      "Tove’s dictionary ~ Who needs what this week: Tove",
      "Two places that take benches s ~ On benches (draft for the jour: Benches",
      "Who needs what this week ~ Sign Juno’s swimming form: Juno",
      "Window sill, week 3 ~ Straw under the strawberries b: Bertil",
      "http://localhost/sample-site/a ~ On benches (draft for the jour: Benches",
      "http://localhost/sample-site/a ~ Two places that take benches s: Benches",
      "http://localhost/sample-site/d ~ Planting plan, second round: duplicate",
      "http://localhost/sample-site/h ~ A map of sounds: Soundscapes",
    ]
  `)
  const merges = rows.where(merge_suggestions, Sql`TRUE`)
  expect(merges.map((row) => nameOf(row.primary_item_id))).toEqual(['Soup in the freezer'])
  const deletes = rows.where(delete_suggestions, Sql`TRUE`)
  expect(deletes.map((row) => nameOf(row.item_id).trim())).toEqual([''])
})

function link(noteId: string, entityId: string): TestOp {
  return { entity: 'item_entity', entityId: noteId, payload: { entityId } }
}
