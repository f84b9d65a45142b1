import { describe, expect, test } from 'vitest'
import {
  addressKey,
  canonicalizeUrl,
  normalizeAddress,
  sameAddress,
  storedAddressKey,
  urlHost,
  withoutTrackingTags,
  withoutTrackingTagsInText,
} from './webAddress'

test('returns all forms of an address', () => {
  const original = ' http://me:pw@WWW.Example.com:8080/a/?utm_source=x&b=2&a=1#part '
  expect(normalizeAddress(original)).toEqual({
    original,
    clean: 'http://me:pw@WWW.Example.com:8080/a/?b=2&a=1#part',
    canonical: 'http://example.com:8080/a?a=1&b=2',
    key: 'https://example.com:8080/a?a=1&b=2',
    host: 'example.com',
  })
})

test('leaves an address without tracking tags unchanged', () => {
  expect(normalizeAddress('https://Example.com?q=a%20b')?.clean).toBe('https://Example.com?q=a%20b')
})

test.each([
  'http://www.example.com/page/?b=2&a=1',
  'https://EXAMPLE.com/page?a=1&b=2&utm_campaign=spring&FBCLID=9',
  'https://example.com:443/x/../page?a=1&b=2#comments',
  'https://example.com/page?a=1&b=2&_ga=4&mtm_group=5',
])('recognizes the same page at %s', (address) => {
  expect(sameAddress(address, 'https://example.com/page?a=1&b=2')).toBe(true)
})

test.each([
  ['https://example.com/?utm_source=x', 'https://example.com'],
  ['https://example.com/Rubik%27s_%c3%84', "https://example.com/Rubik's_%C3%84"],
  ['https://example.com/#/inbox', 'https://example.com#/inbox'],
  ['https://example.com/#!news', 'https://example.com#!news'],
  ['https://example.com/#!/', 'https://example.com'],
  ['https://docs.google.com/d/1#gid=7', 'https://docs.google.com/d/1#gid=7'],
  ['https://example.com/d/1#gid=7', 'https://example.com/d/1'],
  ['https://m.youtube.com/watch?v=1&si=2', 'https://m.youtube.com/watch?v=1'],
  ['https://news.example/a?si=2&t=3&ref=4', 'https://news.example/a?ref=4&si=2&t=3'],
  ['https://notyoutube.com/watch?si=2', 'https://notyoutube.com/watch?si=2'],
  ['mailto:me@example.com', undefined],
  ['https://', undefined],
  ['  ', undefined],
  [null, undefined],
])('the canonical form of %j is %j', (address, canonical) => {
  expect(normalizeAddress(address)?.canonical).toBe(canonical)
})

describe('the “stored” rules, which never change', () => {
  test.each([
    ['https://example.com/#/inbox', 'https://example.com'],
    ['https://example.com/?gbraid=1&si=2&_ga=3', 'https://example.com?_ga=3&gbraid=1'],
    ['https://example.com/?REF=a&reference=b', 'https://example.com?reference=b'],
  ])('the key of %s is %s', (address, key) => {
    expect(storedAddressKey(address)).toBe(key)
    expect(canonicalizeUrl(address)).toBe(key)
  })

  test('the clean form and the key keep different tracking tags', () => {
    const address = 'https://news.example/?gbraid=1&si=2&_ga=3'
    expect(withoutTrackingTags(address)).toBe('https://news.example/?si=2&_ga=3')
    expect(storedAddressKey(address)).toBe('https://news.example?_ga=3&gbraid=1')
    expect(withoutTrackingTags('no address?gbraid=1')).toBe('no address?gbraid=1')
  })
})

test.each([
  ['example.com/page', 'current', 'https://example.com/page'],
  ['example.com:8080', 'current', 'https://example.com:8080'],
  ['localhost/page', 'current', null],
  ['two words.com', 'current', null],
  ['localhost/page', 'stored', 'https://localhost/page'],
] as const)('with assumeHttps and the $1 rules, “$0” has the key $2', (text, rules, key) => {
  expect(addressKey(text)).toBeNull()
  expect(addressKey(text, { rules, assumeHttps: true })).toBe(key)
})

test.each([
  [
    'See (https://a.example/x?utm_source=1&b=2), "HTTP://b.example/?gclid=3" or https://?gclid=1.',
    'See (https://a.example/x?b=2), "HTTP://b.example/" or https://?gclid=1.',
  ],
  ['看看 https://a.example/p?utm_source=b，记得买牛奶', '看看 https://a.example/p，记得买牛奶'],
  // The text after the link looks like part of the tag, so the tag is kept.
  ['https://a.example/p?utm_source=b记得买牛奶', 'https://a.example/p?utm_source=b记得买牛奶'],
  ['https://a.example/p?utm_source=b,bring milk', 'https://a.example/p?utm_source=b,bring milk'],
  ['[soup](https://a.example/p?utm_source=b),bring milk', '[soup](https://a.example/p),bring milk'],
  ['https://münchen.example/?gclid=1#Ä', 'https://münchen.example/#Ä'],
  [
    'https://a.example/wiki/Москва?RecentChanges&gclid=1',
    'https://a.example/wiki/Москва?RecentChanges',
  ],
  ['| https://a.example/?gclid=1|b |', '| https://a.example/|b |'],
  ['https://a.example/?gclid=1&amp;b=2', 'https://a.example/?b=2'],
  [
    'https://a.example/?gclid=1,https://b.example/?gclid=1',
    'https://a.example/,https://b.example/',
  ],
  ['==https://a.example/?gclid=1==', '==https://a.example/=='],
  ['https://youtu.be/a_?si=b_', 'https://youtu.be/a_'],
  [
    '_see https://youtu.be/a_?si=b_ and https://youtu.be/c_',
    '_see https://youtu.be/a__ and https://youtu.be/c_',
  ],
  ['https://a.example/A|B?gclid=1', 'https://a.example/A|B'],
])('removes only tracking tags from %j', (text, clean) => {
  expect(withoutTrackingTagsInText(text)).toBe(clean)
})

test('handles very long addresses quickly', () => {
  const dots = '.'.repeat(200_000)
  const tagged = (count: number) =>
    `https://a.example/?${Array.from({ length: count }, (_, index) => `utm_${index}=1`).join('&')}`
  expect(withoutTrackingTagsInText(tagged(1500))).toBe('https://a.example/')
  // Too long to be the address of a page, so it isn't changed.
  expect(withoutTrackingTagsInText(tagged(50_000)) === tagged(50_000)).toBe(true)
  expect(withoutTrackingTagsInText(`https://a.example/${dots}x`)).toContain(dots)
  expect(addressKey(`${dots} x`, { assumeHttps: true })).toBeNull()
})

test.each([
  [' HTTPS://WWW.News.Example.com:81/a?b#c', 'news.example.com:81'],
  ['http://example.com?q', 'example.com'],
  ['example.com', null],
  [null, null],
])('the host of %j is %j', (text, host) => {
  expect(urlHost(text)).toBe(host)
})
