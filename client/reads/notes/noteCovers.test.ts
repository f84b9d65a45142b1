import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, GONE, linkRow, noteRow, thingRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { noteCovers } from './noteCovers'
import { recentNotesRead } from './recentNotes'

test('a note shows the covers of its books and films', async () => {
  const db = await openTestLibrary()
  const cover = (url: string) => ({ kind: 'book', attributes: JSON.stringify({ coverUrl: url }) })
  const poster = { kind: 'movie_tv', attributes: '{"posterUrl":"https://p.example/s"}' } as const
  await addRows(db, notes, [noteRow({ id: 'n' }), noteRow({ id: 'plain' })])
  const books = [
    thingRow({ id: 'Dune', ...cover('https://p.example/d') }),
    thingRow({ id: 'Dune, again', ...cover('https://p.example/d') }),
    thingRow({ id: 'Emma', ...cover(' ') }),
    thingRow({ id: 'Gone', ...cover('https://p.example/g'), ...GONE }),
    thingRow({ id: 'Broken', kind: 'book', attributes: '{' }),
    thingRow({ id: 'Solaris', ...poster }),
  ]
  await addRows(db, things, books)
  await addRows(
    db,
    thingLinks,
    books.map(({ id }) => linkRow('n', id)),
  )
  const rows = await readOnce(db, recentNotesRead(9))
  const covers = new Map(rows.map(({ id, covers }) => [String(id), noteCovers(covers)]))
  expect(covers.get('plain')).toBeNull()
  expect(covers.get('n')?.shown.map(({ url }) => url)).toEqual([
    'https://p.example/d',
    'https://p.example/s',
  ])
  expect(covers.get('n')?.label).toBe('Shows the cover of Dune and the poster for Solaris')
  await db.close()
})

test.each([
  [1, 'Shows the cover of 1'],
  [3, 'Shows the cover of 1, the cover of 2 and the cover of 3'],
  [4, 'Shows the cover of 1, the cover of 2 and the cover of 3, and 1 more picture'],
  [5, 'Shows the cover of 1, the cover of 2 and the cover of 3, and 2 more pictures'],
])('describes %i covers for screen readers', (count, label) => {
  const books = Array.from({ length: count }, (_, index) => ({
    kind: 'book',
    name: String(index + 1),
    url: String(index),
  }))
  expect(noteCovers(JSON.stringify(books))?.label).toBe(label)
})
