import { readFact } from '@fendles/app/base/library/libraryFacts'
import { openTestClient } from '@fendles/client/library/testClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { type SavedNote, savedNoteOf, savedNotesRead } from '@fendles/client/reads/notes/savedNotes'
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
const context = { now: after(10), zone: 'Europe/Berlin', canFile: true }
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

const twoFiledNotes = [filed('home'), { ...filed('home'), id: idFrom<SavedNote['id']>('pears') }]
const withPhoto = { ...note, content: 'Plums\n![](fendles://attachment/tree)\n' }

test.each<[string, string | undefined, SavedNote[], Partial<typeof context>?]>([
  ['a note that is being filed', 'Saved — filing', [note]],
  ['a note while the server can’t file', 'Saved — unfiled', [note], { canFile: false }],
  ['a note that wasn’t filed in time', 'Saved — unfiled', [note], { now: after(181) }],
  ['a note that couldn’t be filed', 'Saved — couldn’t file', [{ ...note, step: 'failed' }]],
  ['a note on one fendle', 'Saved to Home / Garden', [filed('garden')]],
  ['a note on two fendles', 'Saved to 2 fendles', [filed('home', 'garden')]],
  ['two notes on one fendle', 'Saved 2 notes to Home', twoFiledNotes],
  ['a task', 'Saved · a task for Tomorrow, 9am', [{ ...note, typedTask: due }]],
  ['a task without a day', 'Saved · a task', [{ ...note, typedTask: { ...due, dueOn: null } }]],
  ['a note whose photo was added after saving', 'Saved — filing', [withPhoto]],
  ['an edited note', undefined, [{ ...note, content: 'Plums and pears' }]],
  ['a deleted note', undefined, []],
])('the receipt for %s is "%s"', (_saved, words, notes, changes) => {
  expect(saveReceipt(record, { notes, fendles }, { ...context, ...changes })?.wording).toBe(words)
})

test.each([
  ['a receipt stays for a day if nobody has seen it', {}, 86_399, true],
  ['a receipt disappears after a day, even if nobody has seen it', {}, 86_400, false],
  [
    'a receipt stays for six seconds after it was first seen',
    { shownAt: after(100).toISOString() },
    105,
    true,
  ],
  [
    'a receipt disappears six seconds after it was first seen',
    { shownAt: after(100).toISOString() },
    106,
    false,
  ],
])('%s', (_, changes, seconds, isThere) => {
  const now = after(seconds)
  const receipt = saveReceipt(
    { ...record, ...changes },
    { notes: [note], fendles },
    { ...context, now },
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
  const receipt = last && saveReceipt(last, { notes, fendles }, { ...context, now: new Date() })
  expect(receipt).toEqual({ noteIds: [b.id], wording: 'Saved — filing' })
  await client.close()
})

test.each([null, '', '{', '[]', '{"id":"save"}'])('no receipt is read from %j', (text) => {
  expect(parseSaveReceipt(text)).toBeNull()
})
