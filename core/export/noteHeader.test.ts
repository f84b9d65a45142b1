import { expect, test } from 'vitest'
import { type NoteHeader, noteHeaderText, readNoteHeader } from './noteHeader'

const plain: NoteHeader = {
  createdAt: '2026-03-02T09:12:00.000000Z',
  changedAt: '2026-03-05T18:40:12.123000Z',
  fendles: [],
  link: null,
  isArchived: false,
  isTitled: true,
}

test.each<[string, Partial<NoteHeader>, words: string]>([
  ['only its dates', {}, '# Rome\n\nPack\n'],
  [
    'fendles and a link',
    { fendles: [['Travel', 'Rome'], ['Food']], link: 'https://a.example/?b=c#d', isArchived: true },
    '# Rome\n',
  ],
  [
    'special characters in fendle names',
    { fendles: [['AC/DC', '\\', 'a"\n---\nb'], ["- 'x': #y"]] },
    'Pack\n',
  ],
  [
    'text below it that looks like another header',
    { isTitled: false },
    '# Rome\n---\ncreated: never\n---\n',
  ],
])('reads back an exported header with %s', (_what, given, words) => {
  const header = { ...plain, ...given }
  const ignoredSettings = { isPinned: true, dueOn: '2026-03-09 18:00', writtenAt: 'Haga' }
  expect(readNoteHeader(noteHeaderText({ ...header, ...ignoredSettings }) + words)).toEqual({
    header,
    text: words,
  })
})

test('reads headers that another editor changed, and keeps added lines', () => {
  const file = [
    '\uFEFF---',
    'tags: holidays',
    "fendles: \n- Travel/Rome\n- 'Mum''s'",
    'created: 2026-03-02T10:12:00+01:00',
    '---',
    '',
    'Pack',
  ]
  expect(readNoteHeader(file.join('\r\n'))).toEqual({
    header: { ...plain, changedAt: plain.createdAt, fendles: [['Travel', 'Rome'], ["Mum's"]] },
    text: 'Pack',
    added: 'tags: holidays',
  })
})

test.each([
  ['no header', 'Pack'],
  ['"---" between two paragraphs', 'Pack\n\n---\n\nGo'],
  ['"---" around ordinary text', '---\n\nPack\n\n---\n'],
  ['a header written by another app', '---\ncreated: 2026-03-02T10:12:00Z\n---\n\nPack'],
])('returns null for a file with %s', (_what, file) => {
  expect(readNoteHeader(file)).toBeNull()
})
