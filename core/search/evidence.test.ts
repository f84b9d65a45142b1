import { expect, test } from 'vitest'
import { evidenceIn, type MatchRange, matchesIn } from './evidence'
import { searchTerms } from './searchTerms'

function marked(text: string, ranges: MatchRange[]): string {
  return ranges.reduceRight(
    (shown, { start, end }) =>
      `${shown.slice(0, start)}[${shown.slice(start, end)}]${shown.slice(end)}`,
    text,
  )
}

test.each([
  ['cafe', 'Café au lait', '[Café] au lait'],
  ['LAI', 'Café au lait', 'Café au [lait]'],
  ['ait', 'Café au lait', 'Café au lait'],
  // A whole word is preferred to a longer one that begins with the term.
  ['plan', 'A planting plan', 'A planting [plan]'],
  ['lait cafe', 'Café au lait', '[Café] au [lait]'],
  ['viet', 'Tiếng Việt', 'Tiếng [Việt]'],
  ['서울', '나는 서울에서', '나는 [서울에서]'],
  ['東京', '昨日は東京へ', '昨日は[東京]へ'],
  ['iphone', '今日はiPhoneを買った', '今日は[iPhone]を買った'],
  ['15 nhk', '第１５回、ＮＨＫで', '第[１５]回、[ＮＨＫ]で'],
  ['１５', '١٥ يناير', '[١٥] يناير'],
  ['co2 m2', 'CO₂ auf 3 m²', '[CO₂] auf 3 [m²]'],
  ['500mg 2 g', '500 mg or 2g', '[500 mg] or [2g]'],
  ['1g', '1 green apple', '1 green apple'],
  ['(pie),', 'Apple 🥧pie', 'Apple 🥧[pie]'],
  ['to to', 'to', '[to]'],
  // Words that stand together are preferred to their first occurrences.
  ['two harb', 'Two of us saw two harbours', 'Two of us saw [two] [harbours]'],
  ["don't", 'I don’t know', 'I [don’t] know'],
  ['bar bistro-x', 'Bistro X Bar', '[Bistro X] [Bar]'],
  ['елка', 'Ель или ЁЛКА', 'Ель или [ЁЛКА]'],
  ['lodz', 'Jedziemy do Łodzi', 'Jedziemy do [Łodzi]'],
  ['καφες', 'Ένας καφές', 'Ένας [καφές]'],
  ['strasse oeuf', '😀 Lange Straße, un œuf!', '😀 Lange [Straße], un [œuf]!'],
  ['straße', 'STRASSE', '[STRASSE]'],
  ['замок', 'große за́мок и', 'große [за́мок] и'],
  ['office', 'The oﬃces', 'The [oﬃces]'],
  ['мои', 'мой', 'мой'],
  ['новый', 'новый год'.normalize('NFD'), `[${'новый'.normalize('NFD')}] год`],
  ['かき', 'かぎとかき', 'かぎと[かき]'],
  ['की', 'किताब की दुकान', 'किताब [की] दुकान'],
])('highlights only words that match %s in "%s"', (query, text, shown) => {
  expect(marked(text, matchesIn(text, searchTerms(query)))).toBe(shown)
})

const evidenceOf = (text: string, query: string, without?: string) => {
  const evidence = evidenceIn(text, (line) => matchesIn(line, searchTerms(query)), { without })
  return evidence && marked(evidence.snippet, evidence.highlights)
}

test('shows the line with the most matches, without formatting', () => {
  const text = '# Soup\nSoup is good\n- [ ] **Tomato** ==soup==  for two\nlast'
  expect(evidenceOf(text, 'tomato soup')).toBe('[Tomato] [soup] for two')
  expect(evidenceOf('[tea](https://example.org/soup)', 'soup')).toBeNull()
  expect(evidenceOf('soup', '')).toBeNull()
  expect(evidenceOf('- 1 lemon\n- 2 eggs', 'lemon')).toBe('1 [lemon]')
  expect(evidenceOf('| Soup | 3 \\| 4 |', 'soup')).toBe('[Soup] 3 | 4')
})

test('skips a line that repeats the title, unless the first match in the title is cut off', () => {
  expect(evidenceOf('# Soup\nGood soup', 'soup', 'Soup')).toBe('Good [soup]')
  expect(evidenceOf('Soup and tea', 'soup', 'Soup and…')).toBeNull()
  expect(evidenceOf('Soup and tea', 'soup tea', 'Soup and…')).toBe('[Soup] and [tea]')
  const longTitle = `${'word '.repeat(20)}soup`
  expect(evidenceOf(longTitle, 'soup', longTitle)).toMatch(/^…(word )+\[soup\]$/)
})

test.each([
  ['12. May Oslo', '12. May [Oslo]'],
  ['> + 5 degrees in Oslo', '+ 5 degrees in [Oslo]'],
  ['>5 kg to Oslo cost more', '>5 kg to [Oslo] cost more'],
  ['1. [ ] Oslo', '[Oslo]'],
])('removes only Markdown markers from "%s"', (line, shown) => {
  expect(evidenceOf(line, 'oslo')).toBe(shown)
})

test('shortens a long line around the matches, at word boundaries', () => {
  const words = (count: number) => 'word '.repeat(count)
  const snippet = evidenceOf(`${words(60)}tomato ${words(60)}`, 'tom') ?? ''
  expect(snippet).toMatch(/^…(word )+\[tomato\]( word)+…$/)
  expect(snippet.length).toBeLessThan(150)
  expect(evidenceOf(`${'😀'.repeat(200)} tomato`, 'tomato')).toMatch(/^…😀+ \[tomato\]$/u)
})

test('shows what a table row is about if the match is far to the right', () => {
  const row = `| Mar 6 | ${'Clauses and movement '.repeat(5)} | PS5 |`
  expect(evidenceOf(row, 'ps5')).toBe('Mar 6 …Clauses and movement [PS5]')
})
