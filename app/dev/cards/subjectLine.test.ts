import { expect, test } from 'vitest'
import { subjectLine } from './subjectLine'

test.each([
  ['shows the subject below the title', 'The night train', 'Oslo', 'Oslo'],
  ['shows the website if the title names the subject', 'Trip to «OSLO»!', 'oslo', 'fjords.example'],
  ['shows the subject if there is no title', '', 'Oslo', 'Oslo'],
  ['shows the website if the subject has a blank name', 'Trip to Oslo', ' ', 'fjords.example'],
  ['shows the website if there is no subject', 'Trip to Oslo', null, 'fjords.example'],
  [
    'shows the subject if the title names it in another language',
    'Trip to Oslo',
    '奥斯陆',
    '奥斯陆',
  ],
])('%s', (_behaviour, title, name, line) => {
  const subject = { kind: null, name, host: 'fjords.example' }
  expect(subjectLine({ title, subject })).toBe(line)
})
