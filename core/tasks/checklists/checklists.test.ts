import { expect, test } from 'vitest'
import { processorTime } from '../../values/testProcessorTime'
import { checklistTaskName, cleanTaskName } from '../taskName'
import { parseChecklists } from './checklists'

function outline(content: string, title?: string) {
  return parseChecklists(content, title).map(
    ({ name, lines }) => `${name}: ${lines.map(({ words }) => words).join(', ')}`,
  )
}

test.each([
  ['names a checklist after a section heading', '## Trip ##\n- [ ] a', ['Trip: a']],
  ['names a checklist after a bold heading', '**Trip** :\n\n- [ ] a', ['Trip: a']],
  [
    'names a checklist after a line that ends in a colon',
    'For the trip::\n- [ ] a',
    ['For the trip: a'],
  ],
  ['names a checklist after a list item', '- Trip:\n- [ ] a', ['Trip: a']],
  ['ignores a heading without words', '# *\n- [ ] a', ['Checklist: a']],
  [
    'ignores a line with a colon that is too long for a heading',
    `Trip\n${'x'.repeat(121)}:\n- [ ] a`,
    ['Trip: a'],
  ],
  [
    'puts all lines without a heading in one checklist, named after the first words above it',
    'Plans\n- [ ] a\n\nSome words.\n\n- [ ] b',
    ['Plans: a, b'],
  ],
  [
    'uses a bold or colon heading only for the lines right below it',
    '# Trip\n**Food**\n- [ ] a\n\n- [ ] b\nSome words.\n- [ ] c\nClothes:\nSome words.\n- [ ] d',
    ['Food: a, b', 'Trip: c, d'],
  ],
  [
    'uses a heading even if the first checkbox below it has no words',
    'Trip:\n- [ ]\n- [ ] a',
    ['Trip: a'],
  ],
  ['doesn’t name a checklist after a divider', '---\n=====\nPlans\n- [ ] a', ['Plans: a']],
  [
    'finds no names, headings or tasks in code',
    '```sh\n# install\n- [ ] no\n```\n- [ ] a\n1. Words\n\n   ~~~\n   [ ] no\n   ~~~\n- [ ] b',
    ['Checklist: a, b'],
  ],
  ['keeps a number that is part of a date', '24. Dezember\n- [ ] a', ['24. Dezember: a']],
  ['leaves the number of a list item out of the name', '1. Milk\n2. Tea\n\n- [ ] a', ['Milk: a']],
])('%s', (_case, content, expected) => {
  expect(outline(content)).toEqual(expected)
})

test('uses the note’s title as the name of a checklist without a heading', () => {
  expect(outline('Plans\n- [ ] a', '**Weekend**')).toEqual(['Weekend: a'])
})

test('calls a checklist “Checklist” if there is no text above it', () => {
  expect(outline('- [ ] a\nPlans')).toEqual(['Checklist: a'])
})

test('returns the position of a heading’s words', () => {
  const content = 'x\n  **Trip**\r\n- [ ] a'
  const heading = parseChecklists(content)[0]?.heading
  expect(heading).toEqual({
    lineStart: 2,
    lineEnd: 12,
    wordsStart: 6,
    wordsEnd: 10,
    words: 'Trip',
  })
})

test('handles long runs of spaces and colons quickly', () => {
  const [blanks, colons] = [' '.repeat(50_000), ':'.repeat(50_000)]
  const read = () => expect(outline(`# Trip${blanks}!\n${colons}!\n- [ ] a`)).toHaveLength(1)
  expect(processorTime(read)).toBeLessThan(500)
})

test.each([
  ['> - [ ] **Buy  milk**:', 'Buy milk'],
  ['1. ☑ ~~Call~~ [Ann](tel:1)', 'Call Ann'],
  ['+ Milk', '+ Milk'],
  ['12. Juni Zahnarzt', '12. Juni Zahnarzt'],
  ['- 5 °C', '- 5 °C'],
  ['>5 kg', '>5 kg'],
  ['##', null],
])('cleans %j to %j', (text, name) => expect(cleanTaskName(text)).toBe(name))

test('shortens long names without splitting characters', () => {
  expect(checklistTaskName(`${'x'.repeat(119)}😀`)).toBe('x'.repeat(119))
})
