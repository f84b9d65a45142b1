import { expect, test } from 'vitest'
import { subjectLine } from './subjectLine'

test.each([
  ['The night train', 'Oslo', 'Oslo'],
  ['Trip to «OSLO»!', 'oslo', 'fjords.example'],
  ['', 'Oslo', 'Oslo'],
  ['Trip to Oslo', ' ', 'fjords.example'],
  ['Trip to Oslo', null, 'fjords.example'],
  ['Trip to Oslo', '奥斯陆', '奥斯陆'],
])('the line below the title "%s" with the subject %j is "%s"', (title, name, line) => {
  const subject = { kind: null, name, host: 'fjords.example' }
  expect(subjectLine({ title, subject })).toBe(line)
})
