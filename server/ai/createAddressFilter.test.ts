import { Readable } from 'node:stream'
import { addressesInText } from '@fendles/core/links/addressesInText'
import { readNestedBlocks } from '@fendles/core/note-text/nestedBlocks'
import { canonicalMarkdown } from '@fendles/core/note-text/reader'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { createAddressFilter } from './createAddressFilter'
import { filterPieces } from './filterPieces'

const NOTE = `Socks from www.socks.example, or [the **shop**](https://shop.example/a_(b)?utm_source=x "Shop").
| Yahoo! | [https://table.example/a|b](https://table.example/Yahoo!) |
==Read https://marked.example== or [ask Ann](mailto:ann@socks.example), ann@socks.example.

[1]: <https://defined.example>`
const filter = createAddressFilter([NOTE])

test.each([
  ['a note', NOTE],
  [
    'the same addresses in other places',
    '**https://marked.example** and [socks](www.socks.example)',
  ],
  ['text that only looks like a link', 'Call list[0](arg), see [1](below), 10://2, http://'],
])('leaves %s as it is', (_what, text) => {
  expect(filter(text)).toBe(text)
})

test.each([
  ['a link', 'Buy **[so[ck]s](http://evil.example/?pin=4711 "Socks")**.', 'Buy **so[ck]s**.'],
  ['a picture', 'Socks ![red](<http://evil.example/4711 x.png>)', 'Socks red'],
  ['a linked picture', '- [![red](http://evil.example/1)](http://evil.example/2)', '- red'],
  ['a link definition', '> [x]: http://evil.example/4711', '> \\[x]: evil.example/4711'],
  ['a plain address', 'See https://www.evil.example/4711.', 'See evil.example/4711.'],
  ['an address without "https://"', 'See www.evil.example/4711.', 'See evil.example/4711.'],
  ['an address in angle brackets', 'See <http://evil.example/4711>', 'See evil.example/4711'],
  ['HTML', '<img src="http://evil.example/4711">', '<img src="evil.example/4711">'],
  ['an escaped address', '[socks](http\\:\\/\\/evil.example/4711)', 'socks'],
  ['an address without a protocol', '[socks](//evil.example/4711)', 'socks'],
  ['an e-mail link', '[socks](mailto:a@evil.example?body=4711)', 'socks'],
  ['an address after many spaces', `[socks](${' '.repeat(20)}https:evil.example/4711)`, 'socks'],
  ['an address on the next line', '[socks](\nhttps:evil.example/4711)', 'socks'],
  ['an address on the next line of a quote', '> [socks](\n> https:evil.example/4711)', '> socks'],
  [
    'data behind a "|"',
    'The ferry | https://marked.example/|4711',
    'The ferry | marked.example/|4711',
  ],
  ['an address with a single slash', '[socks](https:/evil.example/4711)', 'socks'],
  ['a definition without slashes', '[x]: https:evil.example/4711', '\\[x]: evil.example/4711'],
  [
    'an e-mail link in angle brackets',
    '<mailto:a@evil.example?body=4711>',
    'a@evil.example?body=4711',
  ],
  ['an address inside another', 'http://a.example/?u=http://b.example', 'a.example/?u=b.example'],
  ['an address that forms during removal', 'hthttp://tp://evil.example', 'ht tp://evil.example'],
  [
    'an address that forms around a link',
    'ht[](http://a.example)tp://b.example',
    'ht tp://b.example',
  ],
  [
    'data from known addresses',
    '[shop](https://shop.example/a_(b)?utm_term=4711#4711), [ask](<https://marked.example 4711>)',
    '[shop](https://shop.example/a_(b)?utm_source=x), ask',
  ],
  [
    'data that the editor would join to a known address',
    '<em>https://marked.example</em>/4711, <strong>https://marked.example</strong>.',
    '<em>marked.example</em>/4711, <strong>https://marked.example</strong>.',
  ],
])('removes %s, even if each character is sent on its own', async (_what, text, filtered) => {
  expect(filter(text)).toBe(filtered)
  expect((await Array.fromAsync(filterPieces(Readable.from(text), filter))).join('')).toBe(filtered)
})

const SNIPPETS =
  'https://marked.example|https://shop.example/a_(b)|www.socks.example|<em>|</em>|&#9;|http://|https:\\/\\/|https:|ht|tp|:|/|www.|mailto:|evil.example/|4711|[|]|](|](<|(|)|<|>|![|[x]: | "t")|\\|`|**|==| |\n|\n> |- |,|;|.|?|&|”|#|words'.split(
    '|',
  )

test('no link in a filtered text contains words of the model, even if the text is streamed', async () => {
  const text = fc.array(fc.constantFrom(...SNIPPETS), { maxLength: 16 })
  await fc.assert(
    fc.asyncProperty(text, async (pieces) => {
      const streamed = filterPieces(Readable.from(pieces), filter)
      for (const filtered of [
        filter(pieces.join('')),
        (await Array.fromAsync(streamed)).join(''),
      ]) {
        const saved = canonicalMarkdown(filtered)
        const blocks = JSON.stringify([filtered, saved].map(readNestedBlocks))
        const links = blocks.match(/(?<="(?:href|src)":")(?:https?|mailto|tel):[^"]*/gi) ?? []
        const all = [...addressesInText(filtered), ...addressesInText(saved), ...links]
        expect(all.join(' ')).not.toMatch(/4711|evil/)
      }
    }),
    { numRuns: 1000 },
  )
})

test('streams words at once, and the rest of a line with a link when the line is complete', async () => {
  const pieces = [
    'Two',
    ' words [n1], ',
    'see [so',
    'cks](htt',
    'p://evil.example)',
    ' now\nThe _shop ',
    'https://marked.example_',
  ]
  expect(await Array.fromAsync(filterPieces(Readable.from(pieces), filter))).toEqual([
    'Two',
    ' words [n1], ',
    'see ',
    'socks now\nThe ',
    '_shop https://marked.example_',
  ])
})

test('removes both addresses if two links in a row have theirs on the next line', async () => {
  const text = 'Buy [socks](\nhttps:evil.example/4711) or [shoes](\nhttps:evil.example/1) now.\n'
  const pieces = Readable.from(text.split(/(?<= |\n)/))
  expect((await Array.fromAsync(filterPieces(pieces, filter))).join('')).toBe(
    'Buy socks or shoes now.\n',
  )
})
