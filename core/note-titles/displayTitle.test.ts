import { expect, test } from 'vitest'
import { enrichmentOf } from '../links/enrichment'
import { linkForNote } from '../links/linkForNote'
import { isGenericLinkTitle } from '../links/linkTitles'
import { clipTitle, deriveStoredTitle } from './clipTitle'
import { resolveDisplayTitle, searchRowLinkTitle } from './displayTitle'

const sourceUrl = 'https://www.instagram.com/p/1'
const content = 'Carrots are great. They keep for weeks.'
const unnamed = { title: null, content: null, sourceUrl: null, enrichment: null, recordedMs: null }

test.each([
  [
    'its own title',
    { title: '**Soups** for winter', content },
    '**Soups** for winter',
    'title',
    content,
  ],
  [
    'its own title, without its link as a second line',
    { title: 'Soups', content: sourceUrl },
    'Soups',
    'title',
    null,
  ],
  ['its text instead of a placeholder', { title: 'New Note', content }, content, 'content', null],
  [
    'its text instead of a title that is its link',
    { title: 'Instagram.com/p/1/', sourceUrl, content },
    content,
    'content',
    null,
  ],
  [
    'its text instead of a title that is an address',
    { title: 'www.other.example', content },
    content,
    'content',
    null,
  ],
  [
    'its title, even if that is only punctuation',
    { title: '?!', content: '' },
    '?!',
    'title',
    null,
  ],
  [
    'its text instead of a title that only repeats the beginning of the text',
    { title: 'Carrots are', content },
    content,
    'content',
    null,
  ],
  [
    'its title, if only the first letters of the text are the same',
    { title: 'Car', content },
    'Car',
    'title',
    content,
  ],
  [
    'its title, if the first line of the text has only some of its words',
    { title: 'Paris trip', content: 'Paris\nTrip to the museum' },
    'Paris trip',
    'title',
    'Paris Trip to the museum',
  ],
  [
    'its title, if the text’s first sentence seems to end at “Dr.”',
    { title: 'Dr. Ann', content: 'Dr. Ann. At 5' },
    'Dr. Ann',
    'title',
    'Dr. Ann. At 5',
  ],
  [
    'its title, without repeating the same first line below it',
    { title: 'Oslo. In May', content: '# Oslo. In May\nBook a train' },
    'Oslo. In May',
    'title',
    'Book a train',
  ],
  [
    'its title, if it differs from the text only in a number',
    { title: 'Invoice 2025-01', content: 'Invoice 2025-02' },
    'Invoice 2025-01',
    'title',
    'Invoice 2025-02',
  ],
  [
    'its text rather than the title of its page, even without spaces between words',
    { sourceUrl, content: `${sourceUrl} 今晚做这个胡萝卜汤`, enrichment: { title: 'Carrot soup' } },
    `${sourceUrl} 今晚做这个胡萝卜汤`,
    'content',
    null,
  ],
  ['its first line', { content: '# One\ntwo\nthree' }, 'One', 'content', 'two three'],
  [
    'the title of its page',
    { sourceUrl, content: sourceUrl, enrichment: { title: ' Carrot  soup ' } },
    'Carrot soup',
    'enrichment',
    null,
  ],
  [
    'the title of its page, even if the whole site has that name',
    {
      content: 'https://loaf.example/app',
      enrichment: { title: 'Fresh Loaf', siteName: 'Fresh Loaf' },
    },
    'Fresh Loaf',
    'enrichment',
    null,
  ],
  [
    'its text rather than the title of its page',
    { sourceUrl, content, enrichment: { title: 'Carrot soup' } },
    content,
    'content',
    null,
  ],
  [
    'its first line rather than the title of the first of several pages',
    { content: `For Mum:\n${sourceUrl}\n${sourceUrl}2`, enrichment: { title: 'Carrot soup' } },
    'For Mum:',
    'content',
    `${sourceUrl} ${sourceUrl}2`,
  ],
  [
    'the title of the first of several pages, if it has no words of its own',
    { content: `${sourceUrl} ${sourceUrl}2`, enrichment: { title: 'Carrot soup' } },
    'Carrot soup',
    'enrichment',
    `${sourceUrl} ${sourceUrl}2`,
  ],
  [
    'its link, if the title of its page says nothing',
    { sourceUrl, enrichment: { title: '(3) Log in · Instagram' } },
    sourceUrl,
    'url',
    null,
  ],
  [
    'the address in its title, if the note has nothing else',
    { title: 'www.other.example', content: '' },
    'www.other.example',
    'url',
    null,
  ],
  [
    'the length of its recording',
    { content: ' ', recordedMs: 65_900 },
    '🎙 1:05',
    'recording',
    null,
  ],
  ['“Untitled” if it is empty', { title: null, content: '---' }, 'Untitled', 'untitled', null],
] as const)('the name of a note is %s', (_rule, note, text, source, secondary) => {
  expect(resolveDisplayTitle({ ...unnamed, ...note })).toEqual({ text, source, secondary })
})

test.each(['Instagram…', 'www.instagram.com', 'Food Weekly | Home', '😀!'])(
  'the page title %j is generic',
  (title) => {
    expect(isGenericLinkTitle(title, sourceUrl, { siteName: 'Food  weekly' })).toBe(true)
  },
)

test('a page title isn’t generic if it contains more than the name of the site', () => {
  const enrichment = { siteName: 'Food  weekly' }
  expect(isGenericLinkTitle('Carrot soup | Instagram', sourceUrl, enrichment)).toBe(false)
})

test('the name of a platform is generic, except as the title of its front page', () => {
  expect(isGenericLinkTitle('Instagram', 'https://www.instagram.com/ana')).toBe(true)
  expect(isGenericLinkTitle('Instagram', 'https://www.instagram.com')).toBe(false)
  expect(isGenericLinkTitle('Log in • Instagram', 'https://www.instagram.com/')).toBe(true)
})

test.each([
  ['at a space', `${'a'.repeat(100)} ${'b'.repeat(50)}`, `${'a'.repeat(100)}…`],
  [
    'within a word if the last space is too far back',
    `${'a'.repeat(70)}, ${'b'.repeat(80)}`,
    `${'a'.repeat(70)}, ${'b'.repeat(48)}…`,
  ],
  ['without the comma before “…”', `${'a'.repeat(118)}, b`, `${'a'.repeat(118)}…`],
  ['without splitting an emoji', `${'a'.repeat(119)}😀`, `${'a'.repeat(119)}…`],
  ['only if it has more than 120 characters', 'a'.repeat(120), 'a'.repeat(120)],
])('clips a title %s', (_how, title, clipped) => {
  expect(clipTitle(title)).toBe(clipped)
})

test.each([
  ['missing if the text has no words', '---\n', null],
  ['a first line of up to 80 characters', `# ${'a'.repeat(80)}`, 'a'.repeat(80)],
  ['the beginning of a longer line', 'a'.repeat(81), `${'a'.repeat(80)}…`],
  ['cut at a space', `${'a'.repeat(41)}, ${'b'.repeat(50)}`, `${'a'.repeat(41)},…`],
  [
    'cut within a word if the last space is too far back',
    `${'a'.repeat(40)} ${'b'.repeat(50)}`,
    `${'a'.repeat(40)} ${'b'.repeat(39)}…`,
  ],
])('the title stored for a note is %s', (_what, text, title) => {
  expect(deriveStoredTitle(text)).toBe(title)
})

test.each([
  ['JSON text', '{"title":"a"}'],
  ['JSON text encoded twice', '"{\\"title\\":\\"a\\"}"'],
  ['an object', { title: 'a' }],
])('reads an enrichment stored as %s', (_how, stored) => {
  expect(enrichmentOf(stored)).toEqual({ title: 'a' })
})

test.each(['[1]', '{', ' ', undefined])('%j isn’t an enrichment', (stored) => {
  expect(enrichmentOf(stored)).toBeNull()
})

test('names a search result after its page only if its own title and text say too little', () => {
  const enrichment = JSON.stringify({ title: 'Carrot soup' })
  const row = { ...unnamed, sourceUrl, snippet: '…a soup…', enrichment }
  expect(searchRowLinkTitle(row)).toBe('Carrot soup')
  expect(searchRowLinkTitle({ ...row, title: 'Mine' })).toBeNull()
  expect(searchRowLinkTitle({ ...row, snippet: '…the soup we had in Oslo…' })).toBeNull()
})

test.each([
  ['https://a.example', { sourceUrl: ' https://a.example ', content: 'http://b.example' }],
  ['HTTP://b.example/x?y=1', { sourceUrl: ' ', content: 'See (HTTP://b.example/x?y=1), then' }],
  ['https://b.example/x', { content: 'Read https://b.example/x.' }],
  ['https://例え.jp/x', { content: 'https://例え.jp/x&#9;then a tab' }],
  ['https://b.example/x_(y)', { content: '[b](https://b.example/x_(y))' }],
  ["https://b.example/Rubik's_Cube's", { content: "https://b.example/Rubik's_Cube's" }],
  ['https://b.example/x', { content: '“https://b.example/x”，谢谢' }],
])('finds the link %s of a note', (link, note) => {
  expect(linkForNote(note)).toBe(link)
})

test('an address without “https://” isn’t the link of a note', () => {
  expect(linkForNote({ content: 'b.example' })).toBeNull()
})
