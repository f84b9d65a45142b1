import { fileLink } from '@fendles/core/files/fileLinks'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingRow,
} from '../../database/testRows'
import { findNotesToLink } from './notesToLink'
import { findSavedNoteForLink } from './savedNoteForLink'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const from = (id: string, source_url: string) => noteRow({ id, source_url })
  await addRows(db, notes, [
    noteRow({ id: 'soup', content: '# Tomato soup\nSalt' }),
    noteRow({ id: 'pasta', title: 'Pasta', content: 'A tomato, basil' }),
    noteRow({ id: 'spaced', title: 'Two&#32;&#32;blanks', content: 'a&#9;b' }),
    noteRow({ id: 'real 32', content: 'Room 32&#32;' }),
    noteRow({ id: 'blank', title: '', content: '&#32;' }),
    noteRow({ id: 'umlaut', content: 'ÄPFEL' }),
    noteRow({ id: 'vet', content: 'Juno’s vet' }),
    noteRow({ id: 'lake', content: `The lake ![](${fileLink('01a2-7b15')})` }),
    noteRow({ id: 'attached', content: `An attachment ![](${fileLink('01a2-7b16')})` }),
    noteRow({ id: 'deleted', content: 'Tomato', ...GONE }),
    noteRow({ id: 'task', content: 'Buy tomatoes' }),
    from('tagged', 'https://www.example.org/tea/?utm_source=mail'),
    from('exact', 'https://example.org/soup'),
    from('below', 'https://example.org/soup/2'),
    from('host', 'https://example.org'),
    from('percent', 'https://example.org/100%25_'),
    from('umlaut as typed', 'https://example.org/wiki/Käse'),
    from('umlaut encoded', 'https://example.org/wiki/M%C3%BCsli'),
    from('umlaut host', 'https://münchen.example/Rathaus'),
    from('umlaut home', 'https://www.köln.example'),
    from('port', 'https://example.org:443/port/'),
    from('video', 'https://video.example/watch?list=7&v=dQw4'),
    from('no address', 'Grandma'),
  ])
  // The note "task" only holds the text of a task, so it isn't suggested.
  await addRows(db, things, [thingRow({ id: 'buy' })])
  await addRows(db, thingLinks, [linkRow('task', 'buy', { anchor_text: 'Buy tomatoes' })])
})
afterAll(() => db.close())

test('tells notes with the same title apart by their fendles', async () => {
  await addRows(db, notes, [
    noteRow({ id: 'lisbon list', title: 'Packing list' }),
    noteRow({ id: 'oslo list', title: 'Packing list' }),
  ])
  await addRows(db, fendles, [fendleRow({ id: 'lisbon', name: 'Lisbon' })])
  await addRows(db, noteFilings, [filingRow('lisbon list', 'lisbon')])
  const found = await findNotesToLink(db, 'packing')
  expect(found.map(({ id, fendleName }) => [id, fendleName])).toEqual([
    ['lisbon list', 'Lisbon'],
    ['oslo list', undefined],
  ])
})

test.each([
  [
    'TOMATO',
    [
      { id: 'soup', title: 'Tomato soup' },
      { id: 'pasta', title: 'Pasta' },
    ],
  ],
  ['32', [{ id: 'real 32', title: 'Room 32' }]],
  ['&#', []],
  ['äpfel', [{ id: 'umlaut', title: 'ÄPFEL' }]],
  ['A\u0308pfel', [{ id: 'umlaut', title: 'ÄPFEL' }]],
  ["juno's", [{ id: 'vet', title: 'Juno’s vet' }]],
  ['two', [{ id: 'spaced', title: 'Two&#32;&#32;blanks' }]],
  ['attachment', [{ id: 'attached', title: 'An attachment' }]],
  ['a2-7b', []],
])('finds notes to link to when the person types "%s"', async (query, notes) => {
  expect(await findNotesToLink(db, query)).toEqual(notes)
})

test('suggests a note without text as "Untitled", and no more notes than the limit', async () => {
  const notes = await findNotesToLink(db, '')
  expect(notes).toContainEqual({ id: 'blank', title: 'Untitled' })
  expect(await findNotesToLink(db, '', 2)).toHaveLength(2)
})

test.each([
  ['https://example.org/soup', 'exact'],
  ['http://example.org/tea', 'tagged'],
  ['https://example.org', 'host'],
  ['https://www.example.org/', 'host'],
  ['http://example.org?utm_source=mail#top', 'host'],
  ['https://xn--mnchen-3ya.example/Rathaus', 'umlaut host'],
  ['https://köln.example/', 'umlaut home'],
  ['https://example.org/port', 'port'],
  ['https://video.example/watch?v=dQw4&list=7', 'video'],
  ['https://example.org/100%25_?fbclid=1', 'percent'],
  ['https://example.org/wiki/Käse', 'umlaut as typed'],
  ['https://example.org/wiki/K%C3%A4se', 'umlaut as typed'],
  ['https://example.org/wiki/Müsli', 'umlaut encoded'],
  ['Grandma', 'no address'],
])('finds the note saved from %s', async (address, id) => {
  expect((await findSavedNoteForLink(db, address))?.id).toBe(id)
})

test.each(['https://example.org/so', 'https://video.example/watch?v=other', 'grandma'])(
  'finds no note for %s, although a similar address was saved',
  async (address) => {
    expect(await findSavedNoteForLink(db, address)).toBeNull()
  },
)

test('finds no note for an address that is too long for a LIKE pattern', async () => {
  const address = `https://example.org/${'x'.repeat(60_000)}`
  expect(await findSavedNoteForLink(db, address)).toBeNull()
})
