import { notes } from '@fendles/core/schema/notes'
import { attachments, thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, GONE, linkRow, noteRow, thingRow, waitingFileRow } from '../../database/testRows'
import { files_to_send } from '../../schema/deviceTables'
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

test('a note without covers shows its first photo or video, even before the server has it', async () => {
  const db = await openTestLibrary()
  const ids = ['sent', 'waiting', 'removed', 'text']
  await addRows(
    db,
    notes,
    ids.map((id) => noteRow({ id, content: '' })),
  )
  const photo = { kind: 'image', mime: 'image/png', created_at: '2026-03-02' }
  await addRows(db, attachments, [
    { ...photo, id: 'second', item_id: 'sent' },
    { ...photo, id: 'first', item_id: 'sent', kind: 'video', created_at: '2026-03-01' },
    { ...photo, id: 'gone', item_id: 'removed', ...GONE },
    { ...photo, id: 'cut', item_id: 'removed', display_inline: true },
    { ...photo, id: 'letter', item_id: 'text', kind: 'pdf' },
  ])
  await addRows(db, files_to_send, [waitingFileRow({ id: 'new', item_id: 'waiting' })])
  const rows = await readOnce(db, recentNotesRead(9))
  const photos = rows.map(({ id, covers }) => [id, noteCovers(covers)?.photo?.id])
  expect(Object.fromEntries(photos)).toEqual({ sent: 'first', waiting: 'new' })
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
