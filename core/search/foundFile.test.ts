import { expect, test } from 'vitest'
import { fileLink } from '../files/fileLinks'
import { foundFileLabel, foundTitle } from './foundFile'

const SYLLABUS = `[syllabus.pdf](${fileLink('a')})`

test.each([
  ['a title', 'Physics', SYLLABUS, 'Physics', 'script.pdf · Page 60'],
  [
    'no title, but words of its own',
    null,
    `For ${SYLLABUS}`,
    'For syllabus.pdf',
    'script.pdf · Page 60',
  ],
  ['no title and another file first', null, `\n${SYLLABUS}\nWords`, 'script.pdf', 'Page 60'],
  ['nothing but files', null, '', 'script.pdf', 'Page 60'],
])('names a match in a file of a note with %s', (_what, title, content, name, label) => {
  const note = { title, content, sourceUrl: null, enrichment: null, recordedMs: null }
  const file = { id: 'b', name: 'script.pdf', page: 60 }
  expect(foundTitle(note, file)).toBe(name)
  expect(foundFileLabel(file, name)).toBe(label)
})
