import { readFact } from '@fendles/app/base/library/libraryFacts'
import { parseSaveReceipt } from '@fendles/app/parts/notes/receipt/saveReceiptRecord'
import {
  markSaveReceiptShown,
  publishSaveReceipt,
  SAVE_RECEIPT_FACT,
} from '@fendles/app/parts/notes/receipt/saveReceiptStore'
import { openTestClient } from '@fendles/client/library/testClient'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { filingReceipts } from './filingReceipts'

const filing = (noteId: string, fendle: string, time: string) => ({
  noteId: idFrom<NoteId>(noteId),
  title: noteId,
  content: ' ',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  fendleId: idFrom<FendleId>(fendle),
  fendleName: fendle,
  madeAt: '2026-01-01T00:00:00Z',
  filedAt: `2026-03-05T${time}:00.000000Z`,
})

const filings = [
  filing('Tram', 'Travel', '12:00'),
  filing('Plums', 'Kitchen', '11:00'),
  filing('Ferry', 'Travel', '10:00'),
  filing('Bread', 'Kitchen', '09:00'),
]

const both = (time: string) => ({ Travel: time, Kitchen: time })

test.each([
  [
    'groups filings by fendle',
    {},
    '05T13:00',
    ['Travel · filed 2 notes', 'Kitchen · filed 2 notes'],
  ],
  [
    'leaves out filings that were dismissed',
    both('09:00'),
    '05T13:00',
    ['Travel · filed 2 notes', 'Kitchen · filed Plums'],
  ],
  [
    'leaves out filings made after the person returned',
    both('10:00'),
    '05T11:00',
    ['Kitchen · filed Plums'],
  ],
  [
    'leaves out filings that are more than a day old',
    {},
    '06T10:30',
    ['Travel · filed Tram', 'Kitchen · filed Plums'],
  ],
  ['is empty if all filings were dismissed', both('12:00'), '05T13:00', []],
  [
    'keeps the Kitchen receipt if only the Travel receipt was dismissed',
    { Travel: '12:00' },
    '05T13:00',
    ['Kitchen · filed 2 notes'],
  ],
])('%s', (_title, times, returnedAt, titles) => {
  const dismissed = Object.fromEntries(
    Object.entries(times).map(([id, time]) => [id, `2026-03-05T${time}:00.000000Z`]),
  )
  const backSince = new Date(`2026-03-${returnedAt}:00Z`)
  const receipts = filingReceipts(filings, { dismissed, backSince, lastSave: null })
  expect(receipts.map(({ title }) => title)).toEqual(titles)
})

// The save receipt is the message after saving, which also says where the notes were filed.
test.each([
  ['leaves out a filing while the save receipt hasn’t been shown yet', undefined, []],
  ['leaves out a filing that happened while the save receipt was visible', '11:59:58', []],
  [
    'reports a filing that happened after the save receipt disappeared',
    '11:50:00',
    ['Travel · filed Tram'],
  ],
])('%s', (_title, shownAt, titles) => {
  const lastSave = {
    id: 'save',
    noteIds: [idFrom<NoteId>('Tram')],
    savedAt: '2026-03-05T11:49:00Z',
    shownAt: shownAt && `2026-03-05T${shownAt}Z`,
    textHashes: {},
    toldBefore: {},
  }
  const away = { dismissed: {}, backSince: new Date('2026-03-05T13:00:00Z'), lastSave }
  expect(filingReceipts(filings.slice(0, 1), away).map(({ title }) => title)).toEqual(titles)
})

test('doesn’t repeat a filing that a save receipt has reported, even after more saves', async () => {
  const client = await openTestClient()
  const save = async (content: string, savedAt: string) => {
    const note = await client.write(makeNote, { content })
    await publishSaveReceipt(client, [note.id], new Date(savedAt))
    return note.id
  }
  const record = async () => parseSaveReceipt(await readFact(SAVE_RECEIPT_FACT, client))
  const first = await save('Tram', '2026-03-05T11:59:58Z')
  const seenAt = new Date('2026-03-05T11:59:59Z')
  await markSaveReceiptShown(client, (await record())?.id ?? '', seenAt)
  await save('Ferry', '2026-03-05T12:00:30Z')
  await save('Plane', '2026-03-05T12:00:40Z')

  const filed = filings.slice(0, 1).map((filing) => ({ ...filing, noteId: first }))
  const backSince = new Date('2026-03-05T13:00:00Z')
  expect(filingReceipts(filed, { dismissed: {}, backSince, lastSave: await record() })).toEqual([])
  await client.close()
})
