import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources } from '@fendles/core/schema/noteTables'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../../database/testLibrary'
import { addRows, GONE, noteRow } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { noteSourceOf, noteSourceRead } from './noteSource'
import { sourceOfLink } from './sourceOfLink'

const times = { created_at: '2026-03-02T10:00:00Z', updated_at: '2026-03-02T10:00:00Z' }

test('describes a note’s link even before the server has read the page', async () => {
  const db = await openTestLibrary()
  const source = { item_id: 'read', kind: 'article', url: 'https://example.org/soup', ...times }
  const link = { source_url: 'https://www.example.org/soup' }
  await addRows(db, notes, [
    noteRow({ id: 'read', ...link }),
    noteRow({ id: 'unread', ...link, enrichment: '{"title":"Soup","kind":"article"}' }),
    noteRow({ id: 'forgotten', ...link }),
    noteRow({ id: 'spoken' }),
    noteRow({ id: 'typed' }),
  ])
  await addRows(db, note_sources, [
    { id: 'read', ...source, title: 'Leek soup', media: '[{"type":"image"}]' },
    { id: 'forgotten', ...source, item_id: 'forgotten', ...GONE },
    { id: 'spoken', ...source, item_id: 'spoken', kind: 'audio', url: null },
  ])
  const sourceOf = async (id: string) =>
    noteSourceOf(await readOnce(db, noteSourceRead(idFrom<NoteId>(id))))

  // The picture in `media` is left out because it has no id. The source is still shown.
  expect(await sourceOf('read')).toMatchObject({ title: 'Leek soup', media: [], platform: 'web' })
  expect(await sourceOf('unread')).toMatchObject({ title: 'Soup', kind: 'article' })
  expect(await sourceOf('forgotten')).toMatchObject({ title: null, kind: 'website' })
  expect(await sourceOf('spoken')).toBeNull()
  expect(await sourceOf('typed')).toBeNull()
  await db.close()
})

test.each([
  ['https://youtu.be/dQw4w9WgXcQ', 'video'],
  ['https://www.instagram.com/reel/abc/', 'video'],
  ['https://vimeo.com/12345', 'video'],
  ['https://example.org/watch/', 'website'],
])('recognizes %s as a %s', (url, kind) => {
  expect(sourceOfLink({ url, page: null, savedAt: '' })?.kind).toBe(kind)
})

test.each([
  'https://www.youtube.com/@channel',
  'https://www.instagram.com/p/abc/',
  'https://www.tiktok.com/@mira/photo/1',
])('doesn’t guess what %s contains', (url) => {
  expect(sourceOfLink({ url, page: null, savedAt: '' })?.kind).toBeNull()
})

test('ignores a link that isn’t a web address', () => {
  expect(sourceOfLink({ url: 'mailto:mira@example.org', page: null, savedAt: '' })).toBeNull()
})
