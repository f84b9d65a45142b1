import { expect, test } from 'vitest'
import { processorTime } from '../values/testProcessorTime'
import { markdownFirstMeaningfulLine, markdownPreviewSplit, markdownToPreviewText } from './preview'

test.each([
  [
    '## Trip  to *Rome* ##\r\n\r\n> > quoted\r- [x] done\n  * item',
    'Trip to Rome quoted done item',
  ],
  ['| a | b |\n|---|:-:|\n| c | d |', 'a b c d'],
  ['| a |\n| - |\n| b | c |', '| a | | - | | b | c |'],
  ['```js\nlet x\n```\n~~~\ny', 'let x y'],
  ['one\n\n---\n* * *\n_ _ _\ntwo', 'one two'],
  ['1. Boil\n2. Eat', 'Boil Eat'],
  ['a **b\nc** `d\ne`', 'a b c d e'],
  ['A = c*Q\nt* = 1', 'A = c*Q t* = 1'],
  ['==marked== and ++under++', 'marked and under'],
  ['[page][1] and [2][3]\n\n[1]: https://a.example', 'page and [2][3] [1]: https://a.example'],
  ['<div>\n<b class="x">a</b><br>b <!-- c\nd -->\n</div>', 'a b'],
  [null, ''],
])('%j previews as %j', (text, preview) => {
  expect(markdownToPreviewText(text)).toBe(preview)
})

test.each([
  '12. June: party',
  '1. Mai frei',
  '- 5 °C',
  '+ 2 °C',
  'Wifi: Blue*Heron*2024',
  '__Xk9_4__',
  'a\\_b~~c~~',
  '>5 kg',
  '2*4, 3*6',
  '__init__.py',
  'photos/_ann_/',
  'red | blue',
  'Learn C #',
  'if a<b and c>d',
  'a[0][1] = 5',
  '~~~ SALE ~~~',
  '[Ann]: hello',
  '[Wifi]: blue-heron.7',
  '2026.',
])('keeps every character of %j', (line) => {
  expect(markdownFirstMeaningfulLine(line)).toBe(line)
  expect(markdownPreviewSplit(`**a**\n\n${line}`).rest).toBe(line)
})

test.each([
  ['```\n\n```\n\n* * *\n<u></u>\n# **Plan**\n- one\n\ntwo', 'Plan', 'one two'],
  ['```npm install```', 'npm install', ''],
  ['- [ ]\n- [ ] \n- [ ] 12. Juni Zahnarzt', '12. Juni Zahnarzt', ''],
  ['24. Dezember\nGeschenke', '24. Dezember', 'Geschenke'],
  ['- [ ]\n\n---', '', ''],
])('splits %j into the first line %j and the rest %j', (text, first, rest) => {
  expect(markdownPreviewSplit(text)).toEqual({ first, rest })
  expect(markdownFirstMeaningfulLine(text)).toBe(first)
})

test('skips images and shortens long texts', () => {
  const picture = `![](data:image/png;base64,${'A'.repeat(1_000_000)})`
  expect(markdownFirstMeaningfulLine(`${picture}\n*Rome*`)).toBe('Rome')
  expect(markdownToPreviewText(`**a** ${'b'.repeat(100_000)}`)).toBe(`a ${'b'.repeat(298)}…`)
})

/** Lists show thousands of notes, so the length of a note mustn't matter. */
test.each([
  ['prose', 'The quick *brown* fox jumps over it.\n'.repeat(100_000)],
  ['emphasis markers', '*a**b '.repeat(500_000)],
  ['horizontal rules', '---\n'.repeat(500_000)],
  ['quote markers', '>'.repeat(1_000_000)],
  ['brackets', '[a]('.repeat(500_000)],
  ['web addresses', 'www.a]('.repeat(300_000)],
  ['HTML tags', '<b a'.repeat(300_000)],
  ['lists in lists', `${'- '.repeat(500_000)}a`],
  ['link definitions', '[a]: b\n'.repeat(300_000)],
])('previews a long text of %s quickly', (_case, text) => {
  expect(processorTime(() => markdownPreviewSplit(text))).toBeLessThan(2000)
})
