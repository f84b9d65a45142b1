import { expect, test } from 'vitest'
import {
  markdownFirstMeaningfulLine,
  markdownPreviewSplit,
  markdownToPreviewText,
  readWhitespaceReferences,
  snippetWords,
  stripInlineMarkdown,
} from './preview'

test.each([
  [
    '## Trip  to *Rome* ##\r\n\r\n> > quoted\r- [x] done\n  * item\n12) last',
    'Trip to Rome quoted done item last',
  ],
  ['| a | b |\n|---|:-:|\n| c | d |', 'a b c d'],
  ['```js\nlet x\n~~~\ny', 'let x y'],
  ['one\n---\n* * *\n_ _ _\ntwo', 'one two'],
  ['- [ ]', '[ ]'],
  ['2 - 1 = 1', '2 - 1 = 1'],
  ['==marked== and ++under++', 'marked and under'],
  [null, ''],
])('%j previews as %j', (text, preview) => {
  expect(markdownToPreviewText(text)).toBe(preview)
})

test('the first line with words stands apart from the rest', () => {
  const text = '```\n\n* * *\n<u></u>\n# **Plan**\n- one\n\ntwo'
  expect(markdownPreviewSplit(text)).toEqual({ first: 'Plan', rest: 'one two' })
  expect(markdownFirstMeaningfulLine(text)).toBe('Plan')
  expect(markdownPreviewSplit('---\n\n')).toEqual({ first: '', rest: '' })
})

test.each([
  ['***all*** **two** *one* ~~gone~~ `code` ``a``', 'all two one gone code a'],
  ['___all___ __two__ _one_ snake_case_name', 'all two one snake_case_name'],
  ['café_au_lait 2*3*4', 'café_au_lait 234'],
  ['* star* **a **', '* star* **a **'],
  ['*a \\* b* \\_c\\_', 'a * b _c_'],
  ['<https://a.example/b> <me@a.example> <b@c>', 'https://a.example/b me@a.example <b@c>'],
  ['a<BR />b <span class="x">c</span> <video>', 'a b c <video>'],
  ['![cat](c.png) [page](https://a.example/x_(y)) [ref][1] [x]', 'cat page ref [x]'],
  ['a&#32;b&#9;c &#65;', 'a b\tc &#65;'],
  ['\ue000955\ue001', 'λ'],
  ['# one\n- *two*', '# one\n- two'],
  [undefined, ''],
])('%j without inline markup is %j', (text, words) => {
  expect(stripInlineMarkdown(text)).toBe(words)
})

test.each([
  ['a&#32;&#9;b', 'a \tb'],
  ['a\\&#32;b \\\\&#32;c', 'a\\&#32;b \\\\ c'],
  ['`&#32;` ``&#9;`` &#32;', '`&#32;` ``&#9;``  '],
])('white space written as a reference: %j reads %j', (text, read) => {
  expect(readWhitespaceReferences(text)).toBe(read)
})

test('snippets keep the marks around found words and their line breaks', () => {
  expect(snippetWords('++a \u0002fo\u0003und++ *b\nc*', '\u0002\u0003')).toBe(
    'a \u0002fo\u0003und *b\nc*',
  )
})
