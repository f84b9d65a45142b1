import { keyPointText, markdownLink, markdownQuote } from '@fendles/app/parts/notes/addedText'
import type { JudgedThing } from '@fendles/core/named-things/usableLink'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { expect, test } from 'vitest'
import { namedThingText } from './namedThingText'
import { offerText } from './offerText'

const url = 'https://a.example/film'
const moment = { sourceUrl: 'https://v.example/watch#t=3', startSec: 75.9 }
const foundFilm: JudgedThing = {
  saidAs: 'solaris',
  status: 'found',
  verdict: null,
  verdictUrl: null,
  rejectedUrls: [],
  match: { url, title: 'Solaris', creator: 'Tarkovsky' },
}

test('escapes Markdown in text from outside', () => {
  const label = 'M*A*S*H [1] a\\b <b>'
  const link = markdownLink(` ${label}\n`, ' https://a.example/x (1)')
  const [line] = parseMarkdown(link).blocks
  const href = 'https://a.example/x%20%281%29'
  expect(line).toMatchObject({ children: [{ href, children: [{ text: label }] }] })
})

test.each([
  ['https://a.example/a_b?c[]=1', ''],
  ['www.a.example/a_b_c', 'http://'],
  ['ann_b_c@a.example', 'mailto:'],
])('escapes the text around %s, but not the address itself', (address, scheme) => {
  const [line] = parseMarkdown(keyPointText(`See ${address} *now*`, null)).blocks
  expect(line).toMatchObject({
    children: [{ text: 'See ' }, { href: scheme + address }, { text: ' *now*' }],
  })
})

test.each([
  [
    'a text from a video, with a link to the moment',
    'Be *kind*\r\n\r\n be brave ',
    moment,
    '> Be \\*kind\\*\n>\n> be brave\n\n[▶︎ 1:15](https://v.example/watch#t=75)',
  ],
  ['a text with the name of its source', 'Hello', { label: ' Ann\nB. ' }, '> Hello\n\n— Ann B.'],
  ['a text from a source without a name', 'Hello', { label: ' ' }, '> Hello'],
  ['a text without a source', 'Hello', null, '> Hello'],
  ['nothing if the text is empty', ' \n ', moment, ''],
])('quotes %s', (_what, text, origin, markdown) => {
  expect(markdownQuote(text, origin)).toBe(markdown)
})

test('links a key point to its moment in the video', () => {
  expect(keyPointText(' Salt\nlate ', null)).toBe('Salt late')
  expect(keyPointText('Salt', moment)).toBe('Salt [▶︎ 1:15](https://v.example/watch#t=75)')
  expect(keyPointText(' ', moment)).toBe('')
})

test.each<[string, Partial<JudgedThing>, string]>([
  ['found', {}, `[Solaris](${url}) — Tarkovsky`],
  ['found without a title', { match: { url } }, `[solaris](${url})`],
  ['only a possible match', { status: 'possible' }, 'solaris'],
  ['rejected', { verdict: 'rejected', verdictUrl: url }, 'solaris'],
  ['found at an address that was rejected before', { rejectedUrls: [url] }, 'solaris'],
  [
    'confirmed after it was rejected',
    { status: 'possible', verdict: 'confirmed', verdictUrl: url, rejectedUrls: [url] },
    `[Solaris](${url}) — Tarkovsky`,
  ],
  ['removed', { verdict: 'removed' }, 'solaris'],
  ['found at an unsafe address', { match: { url: 'javascript:alert(1)' } }, 'solaris'],
])('adds the link, or only the name, of a thing that is %s', (_, change, markdown) => {
  expect(namedThingText({ ...foundFilm, ...change })).toBe(markdown)
})

test('writes an offer’s headings, lists and quotes as Markdown', () => {
  const context = {
    namedThings: new Map([['film', foundFilm]]),
    source: { url: 'https://v.example', label: 'Vimeo' },
  }
  const blocks = [
    { type: 'heading', text: '**To** watch' },
    { type: 'list_item', text: 'The film — A. T.', namedThingId: 'film' },
    { type: 'list_item', text: ' ' },
    { type: 'list_item', text: 'Stalker', ordered: true },
    { type: 'todo', text: 'Buy tickets' },
    { type: 'list_item', text: 'Popcorn' },
    { type: 'list_item', text: 'Again', ordered: true },
    { type: 'quote', text: 'Go', startSec: 5 },
    { type: 'quote', text: 'Went' },
    { type: 'paragraph', text: '# One\ntwo ' },
  ] as const
  expect(offerText(blocks, context).split('\n\n')).toEqual([
    '**To watch**',
    `1. [The film](${url}) — A. T.\n2. Stalker`,
    '- [ ] Buy tickets',
    '- Popcorn',
    '1. Again',
    '> Go',
    '[▶︎ 0:05](https://v.example#t=5)',
    '> Went',
    '— Vimeo',
    '\\# One\ntwo',
  ])
  expect(offerText([], context)).toBe('')
})
