import { expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { saveShareCaptureRequestSchema, sharedNoteText } from './shareCapture'

const share = { shareKey: newId(), sharedText: 'Soup', revision: 0 }

test.each([
  ['blanks around the text', { sharedText: ' Soup ' }, undefined],
  ['nothing but blanks', { sharedText: ' \n' }, ['sharedText']],
  ['null as its context', { context: null }, ['context']],
  ['the last revision', { revision: 2_147_483_647 }, undefined],
  ['one revision more', { revision: 2_147_483_648 }, ['revision']],
  ['a context that is too long by itself', { context: 'b'.repeat(100_001) }, ['context']],
  ['two long texts', { sharedText: 'a'.repeat(60_000), context: 'b'.repeat(60_000) }, ['']],
])('validates a share with %s', (_case, change, failsAt) => {
  const read = saveShareCaptureRequestSchema.safeParse({ ...share, ...change })
  expect(read.error?.issues.map(({ path }) => path.join('.'))).toEqual(failsAt)
  if (read.success) expect(read.data).toMatchObject({ sharedText: 'Soup', context: '' })
})

const tagged = 'https://example.com/a?utm_source=x'
const clean = 'https://example.com/a'

test.each([
  [{ url: tagged }, clean],
  [{ url: clean, text: `Look: ${tagged}` }, `Look: ${clean}`],
  [{ url: 'http://www.example.com/a/', text: `Look: ${clean}` }, `Look: ${clean}`],
  [{ url: clean, text: `${clean}/b` }, `${clean}/b\n\n${clean}`],
  [{ url: tagged, text: 'Look' }, `Look\n\n${clean}`],
  [{ title: 'Soup', text: 'Soup of the day' }, 'Soup of the day'],
  [{ title: 'Soup', text: 'Boil water', context: ' For Ada ' }, 'For Ada\n\nSoup\n\nBoil water'],
  [{ context: ' For Ada ', text: 7 }, 'For Ada'],
  ['Soup', ''],
])('turns the share %j into the text %j', (shared, text) => {
  expect(sharedNoteText(shared)).toBe(text)
})
