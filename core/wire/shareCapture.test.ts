import { expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { saveShareCaptureRequestSchema, shareSheetText } from './shareCapture'

const request = { shareKey: newId(), sharedText: 'Soup', revision: 0 }

test.each([
  ['blanks around the text', { sharedText: ' Soup ' }],
  ['the highest possible revision', { revision: 2_147_483_647 }],
])('accepts a request with %s', (_case, change) => {
  const read = saveShareCaptureRequestSchema.parse({ ...request, ...change })
  expect(read).toMatchObject({ sharedText: 'Soup', context: '' })
})

test.each([
  ['nothing but blanks', { sharedText: ' \n' }, 'sharedText'],
  ['null as its context', { context: null }, 'context'],
  ['a revision that is too high', { revision: 2_147_483_648 }, 'revision'],
  ['a context that is too long', { context: 'b'.repeat(100_001) }, 'context'],
  [
    'a text and a context that are too long together',
    { sharedText: 'a'.repeat(60_000), context: 'b'.repeat(60_000) },
    '',
  ],
])('refuses a request with %s', (_case, change, faultyField) => {
  const { error } = saveShareCaptureRequestSchema.safeParse({ ...request, ...change })
  expect(error?.issues.map(({ path }) => path.join('.'))).toEqual([faultyField])
})

const tagged = 'https://example.com/a?utm_source=x'
const clean = 'https://example.com/a'

test.each<[string, unknown, string]>([
  ['removes tracking tags', { url: tagged }, clean],
  [
    'does not repeat an address from the shared text',
    { url: clean, text: `Look: ${tagged}` },
    `Look: ${clean}`,
  ],
  [
    'does not repeat an address that the shared text writes differently',
    { url: 'http://www.example.com/a/', text: `Look: ${clean}` },
    `Look: ${clean}`,
  ],
  [
    'adds an address if the shared text only has a longer one',
    { url: clean, text: `${clean}/b` },
    `${clean}/b\n\n${clean}`,
  ],
  [
    'adds an address if the shared text has none',
    { url: tagged, text: 'Look' },
    `Look\n\n${clean}`,
  ],
  [
    'does not repeat a title from the shared text',
    { title: 'Soup', text: 'Soup of the day' },
    'Soup of the day',
  ],
  [
    'keeps a title that is only part of a word or address in the shared text',
    { title: 'Art', text: 'Article from https://example.com/Art' },
    'Art\n\nArticle from https://example.com/Art',
  ],
  [
    'begins with what the person typed',
    { title: 'Soup', text: 'Boil water', context: ' For Ada ' },
    'For Ada\n\nSoup\n\nBoil water',
  ],
  ['skips parts that are not texts', { context: ' For Ada ', text: 7 }, 'For Ada'],
  ['is empty if the share is invalid', 'Soup', ''],
])('a note from the share sheet %s', (_case, shared, text) => {
  expect(shareSheetText(shared)).toBe(text)
})
