import { readFact } from '@fendles/app/base/library/libraryFacts'
import { openTestClient } from '@fendles/client/library/testClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { type SavedNote, savedNoteOf, savedNotesRead } from '@fendles/client/reads/savedNotes'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { saveReceipt } from './saveReceipt'
import { parseSaveReceipt, type SaveReceiptRecord, savedTextHash } from './saveReceiptRecord'
import { markSaveReceiptShown, publishSaveReceipt, SAVE_RECEIPT_FACT } from './saveReceiptStore'

const SAVED = '2026-03-05T12:00:00.000Z'
const after = (seconds: number) => new Date(Date.parse(SAVED) + seconds * 1000)
const here = { now: after(10), zone: 'Europe/Berlin', canFile: true }
const fendles = buildFendleIndex([
  { id: idFrom('home'), name: 'Home', parentId: null },
  { id: idFrom('garden'), name: 'Garden', parentId: idFrom('home') },
])

const note: SavedNote = {
  id: idFrom('plums'),
  content: 'Plums',
  status: 'pending',
  step: null,
  createdAt: SAVED,
  fendleIds: [],
  typedTask: null,
}
const filed = (...fendleIds: string[]) => ({
  ...note,
  status: 'classified',
  fendleIds: fendleIds.map((id) => idFrom(id)),
})
const due = { dueOn: '2026-03-06', dueTime: '09:00', dueZone: null }

const record: SaveReceiptRecord = {
  id: 'save',
  noteIds: [idFrom('plums'), idFrom('pears')],
  savedAt: SAVED,
  textHashes: { plums: savedTextHash('Plums\n'), pears: savedTextHash('Plums') },
  toldBefore: {},
}

test.each<[SavedNote[], string | undefined, Partial<typeof here>?]>([
  [[note], 'Saved — filing'],
  [[note], 'Saved — unfiled', { canFile: false }],
  [[note], 'Saved — unfiled', { now: after(181) }],
  [[{ ...note, step: 'failed' }], 'Saved — couldn’t file'],
  [[filed('garden')], 'Saved to Home / Garden'],
  [[filed('home', 'garden')], 'Saved to 2 fendles'],
  [[filed('home'), { ...filed('home'), id: idFrom('pears') }], 'Saved 2 notes to Home'],
  [[{ ...note, typedTask: due }], 'Saved · a task for Tomorrow, 9am'],
  [[{ ...note, typedTask: { ...due, dueOn: null } }], 'Saved · a task'],
  [[{ ...note, content: 'Plums\n![](fendles://attachment/tree)\n' }], 'Saved — filing'],
  [[{ ...note, content: 'Plums and pears' }], undefined],
  [[], undefined],
])('the receipt of a save reads "$1" (case %#)', (notes, words, changes) => {
  expect(saveReceipt(record, { notes, fendles }, { ...here, ...changes })?.wording).toBe(words)
})

test.each([
  ['waits unseen', {}, 86_399, true],
  ['waits no longer than a day', {}, 86_400, false],
  ['can be read for a while', { shownAt: after(100).toISOString() }, 105, true],
  ['disappears after that time', { shownAt: after(100).toISOString() }, 106, false],
])('a receipt %s', (_, changes, seconds, isThere) => {
  const now = after(seconds)
  const receipt = saveReceipt(
    { ...record, ...changes },
    { notes: [note], fendles },
    { ...here, now },
  )
  expect(receipt !== null).toBe(isThere)
})

test('stores the last save and when it was first seen', async () => {
  const client = await openTestClient()
  const readReceipt = async () => parseSaveReceipt(await readFact(SAVE_RECEIPT_FACT, client))
  const [a, b] = [
    await client.write(makeNote, { content: 'a' }),
    await client.write(makeNote, { content: 'b' }),
  ]
  await publishSaveReceipt(client, [a.id])
  const first = await readReceipt()
  await publishSaveReceipt(client, [a.id, b.id])
  const last = await readReceipt()
  await markSaveReceiptShown(client, first?.id ?? '', after(1))
  expect(await readReceipt()).toEqual(last)
  await markSaveReceiptShown(client, last?.id ?? '', after(2))
  await markSaveReceiptShown(client, last?.id ?? '', after(3))
  expect(await readReceipt()).toEqual({ ...last, shownAt: after(2).toISOString() })

  await client.write(deleteNotes, [a.id])
  const notes = (await readOnce(client.db, savedNotesRead([a.id, b.id]))).map(savedNoteOf)
  const receipt = last && saveReceipt(last, { notes, fendles }, { ...here, now: new Date() })
  expect(receipt).toEqual({ noteIds: [b.id], wording: 'Saved — filing' })
  await client.close()
})

test.each([null, '', '{', '[]', '{"id":"save"}'])('no receipt is read from %j', (text) => {
  expect(parseSaveReceipt(text)).toBeNull()
})
