import { EditorState } from '@codemirror/state'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { expect, test } from 'vitest'
import { noteBlocks } from '../noteBlocks'
import { openNote } from '../testNote'
import { clipboardContent } from './clipboardContent'
import { selectedMarkdown } from './copying'
import { insertBlocks, insertFromNote } from './insertPasted'

test.each([
  [
    'a heading and links',
    '## Trip\nSee **the** [map](https://x.example) & [Rome](fendles://note/a)',
    'Trip\nSee the map & Rome',
    '<h2>Trip</h2><div>See <strong>the</strong> <a href="https://x.example">map</a> &amp; Rome</div>',
  ],
  [
    'a checklist with a numbered list in it',
    '- [ ] Tent\n- [x] Stove\n  1. Gas\n\nBye',
    '☐ Tent\n☑ Stove\n  1. Gas\n\nBye',
    '<ul><li style="list-style:none">☐ Tent</li><li style="list-style:none">☑ Stove<ol><li value="1">Gas</li></ol></li></ul><div>Bye</div>',
  ],
  [
    'highlighted words in a quote',
    '> ==a<b==',
    'a<b',
    '<blockquote><div><mark style="background-color:#fef08a">a&lt;b</mark></div></blockquote>',
  ],
  [
    'a table',
    '| What | Who |\n| --- | --- |\n| Flat | ++Ben++ |',
    'What\tWho\nFlat\tBen',
    '<table><tr><th>What</th><th>Who</th></tr><tr><td>Flat</td><td><u>Ben</u></td></tr></table>',
  ],
  [
    'Hebrew and Arabic',
    '## 1. **שלום**.\n- سلام (a).\n\nSee שלום.',
    '1. שלום.\n• سلام (a).\n\nSee שלום.',
    '<h2 dir="rtl">1. <strong>שלום</strong>.</h2><ul><li dir="rtl">سلام (a).</li></ul><div>See שלום.</div>',
  ],
  ['a picture', '![](fendles://attachment/a)', 'Picture', '<div>Picture</div>'],
  [
    'indented lines',
    'Team\n\tAda\n&#9;Leo',
    'Team\n\tAda\n\tLeo',
    '<div>Team</div><div style="white-space:pre-wrap">\tAda</div><div style="white-space:pre-wrap">\tLeo</div>',
  ],
  [
    'a list with text directly below it',
    '- [x] **Milk**\n  - Oat\nSee *you*',
    '☑ Milk\n  • Oat\n\nSee you',
    '<ul><li style="list-style:none">☑ <strong>Milk</strong><ul><li>Oat</li></ul></li></ul><div>See <em>you</em></div>',
  ],
  [
    'a list with a table directly below it',
    '1. **Milk**\n2. Oat\n| What | Who |\n| --- | --- |\n3. Tea',
    '1. Milk\n2. Oat\nWhat\tWho\n3. Tea',
    '<ol><li value="1"><strong>Milk</strong></li><li value="2">Oat</li></ol><table><tr><th>What</th><th>Who</th></tr></table><ol><li value="3">Tea</li></ol>',
  ],
  [
    'text below a quote with a list whose item has a second paragraph',
    '> - a <b>\n>\n>   *b*\n\nc',
    '• a <b>\n\n  b\n\nc',
    '<blockquote><ul><li>a &lt;b&gt;<div><br></div><div><em>b</em></div></li></ul></blockquote><div>c</div>',
  ],
  [
    'a letter with words in angle brackets',
    'Dear <Name>,\n\n*thank* you\n\n<sighs>\n\n- <so> **much**\n\n> *bye* <Tom>',
    'Dear <Name>,\n\nthank you\n\n<sighs>\n• <so> much\nbye <Tom>',
    '<div>Dear &lt;Name&gt;,</div><div><br></div><div><em>thank</em> you</div><div><br></div><div>&lt;sighs&gt;</div><ul><li>&lt;so&gt; <strong>much</strong></li></ul><blockquote><div><em>bye</em> &lt;Tom&gt;</div></blockquote>',
  ],
  [
    'a table with words in angle brackets',
    '| Who | Says |\n| --- | --- |\n| *Tom* | <sighs> |',
    'Who\tSays\nTom\t<sighs>',
    '<table><tr><th>Who</th><th>Says</th></tr><tr><td><em>Tom</em></td><td>&lt;sighs&gt;</td></tr></table>',
  ],
])('copies %s as plain text and as HTML', (_what, markdown, text, html) => {
  expect(clipboardContent(markdown)).toEqual({ text, html })
})

test.each([
  ['the end of a bold word with its markers', 'a **b|old** and| c', '**old** and', '**old** and'],
  [
    'the middle of a bold word, which stays bold only in other programs',
    'a **b|ol|d** c',
    '**ol**',
    'ol',
  ],
  [
    'two checklist items with their checkboxes',
    '- [ ] |Tent\n- [x] **Gas|**',
    '- [ ] Tent\n- [x] **Gas**',
    '- [ ] Tent\n- [x] **Gas**',
  ],
  ['a whole task', '- [x] |Tent\n- [ ] **|Gas**', '- [x] Tent\n', '- [x] Tent\n'],
  ['items that begin with bold words', '- **|a** b\n- c|', '- **a** b\n- c', '- **a** b\n- c'],
  [
    'a whole link in bold text',
    '**a [|b|](https://c.example)**',
    '**[b](https://c.example)**',
    '[b](https://c.example)',
  ],
  ['text between bold words', '**a|** b **|c**', ' b ', ' b '],
  ['a bold word with the space before it', '**a| b** c|', ' **b** c', ' **b** c'],
  ['bold words with the space after them', 'a| **b |c**', ' **b** ', ' **b** '],
  [
    'the end of code and the text below it',
    '```js\na\nb| = 1\n```\nc| d',
    '```js\n = 1\n```\nc',
    '```js\n = 1\n```\nc',
  ],
  ['the last line of code', '```\na\n|b\n|```\nc', 'b\n', 'b\n'],
  ['a date in a sentence', 'On |3. Mai| we', '3\\. Mai', '3\\. Mai'],
  ['the items below a paragraph, from its end', 'a|\n- b\n- c|', '\n- b\n- c', '\n- b\n- c'],
  ['dates below text', 'a\n|3. Mai\n4. Mai|', '3\\. Mai\n4. Mai', '3\\. Mai\n4. Mai'],
  [
    'the text above code and the beginning of the code',
    'a| b\n```\nc| = 1\n```',
    ' b\n```\nc\n```',
    ' b\n```\nc\n```',
  ],
])('copies %s', (_what, marked, forOtherPrograms, forNotes) => {
  const [before = '', chosen = '', after = ''] = marked.split('|')
  const state = EditorState.create({ doc: before + chosen + after, extensions: noteBlocks })
  const range = { from: before.length, to: before.length + chosen.length }
  expect(selectedMarkdown(state, range)).toEqual({ forNotes, forOtherPrograms })
})

const INNER = '- a\n  - b\n    |- [ ] c\n      1. d\n  - e|'

/** Two "|" mark the selection. */
function copyFrom(marked: string): string {
  const { state } = openNote(marked).view
  return selectedMarkdown(state, state.selection.main).forNotes
}

function pasteInto(marked: string, markdown: string): string {
  const note = openNote(marked)
  insertFromNote(note.view, markdown)
  return note.shown()
}

test.each([
  ['an empty note', '|', '- [ ] c\n  1. d\n- e|'],
  ['an empty line below text', 'Then\n|', 'Then\n- [ ] c\n  1. d\n- e|'],
  ['an empty line below an item', '- f\n|', '- f\n  - [ ] c\n    1. d\n  - e|'],
  ['an empty item', '- f\n  - |', '- f\n  - [ ] c\n    1. d\n  - e|'],
  ['the end of an item', '- f\n  - g |', '- f\n  - g c\n    1. d\n  - e|'],
])('pastes part of a nested list into %s', (_where, marked, expected) => {
  expect(pasteInto(marked, copyFrom(INNER))).toBe(expected)
})

const TABLE = '| A | B |\n| --- | --- |\n| 1 | 2 |'

test.each([
  ['a task above another', '- [x] a\n', '- [ ] |b', '- [x] a\n- [ ] |b'],
  ['a task into an empty item', '- [x] a\n', '- b\n- |', '- b\n- [x] a|'],
  ['a task in place of a selected one', '- [x] a\n', '- [ ] |b\n- [ ] |c', '- [x] a|\n- [ ] c'],
  ['a line of a quote above another', '> a\n', '> |b', '> a\n> |b'],
  [
    'a list from a quote into another quote, without its bullets',
    '> - **a**\n> - b\n',
    '> c |',
    '> c **a**\n> b\n> |',
  ],
  ['words with code below them into a quote', ' b\n```\nc\n```', '> a|', '> a b\n> `c`|'],
  ['partly bold text after a bold letter', '**b** c', '**a|**d', '**ab** c|d'],
  ['an address between bold words', 'https://a.example', '**a |b**', '**a https://a.example|b**'],
  ['the end of an item and the next one', ' b\n2. c', '1. a| d\n2. e', '1. a b\n2. c| d\n3. e'],
  ['words in angle brackets into an item', '*call* <Tom>', '- a |', '- a *call* <Tom>|'],
  ['a paragraph above a bold one', 'a\n', '**|b**', 'a\n|**b**'],
  ['a nested item with the one after it', '  - a\n- b\n', '- c\n|  - d', '- c\n  - a\n- b\n  - |d'],
  [
    'an item and the one inside it into another',
    '- a\n  - b',
    '- c\n  - d |',
    '- c\n  - d a\n    - b|',
  ],
  ['a heading above nested items', '# a\n', '- b\n  - c\n    - |d', '- b\n  - c\n# a\n   - |d'],
  ['a section above an empty line', '# a\nb\n', 'c\n|\nd', 'c\n# a\nb\n|\nd'],
  ['a paragraph above a heading', 'a\n', '## |b', 'a\n## |b'],
  ['a section above a heading', '## a\nb\n', '### |c', '## a\nb\n### |c'],
  ['the last section above the first', '## a\nb', '## |c\nd', '## a\nb\n## |c\nd'],
  ['the last items above the first', '- a\n  - b', '- |c', '- a\n  - b\n- |c'],
  ['a sign below bold words', '\n\\> 5', '**a|** b', '**a**\n\\> 5| b'],
  ['two lines into a date below text', 'b\nc', 'a\n3. M|ai', 'a\n3. Mb\nc|ai'],
  ['bold words into code', '**a**', '`b |c`', '`b a|c`'],
  ['words and the markers of a heading below into an item', 'a\n# ', '- b |c', '- b a\n- |c'],
  ['words into code with the space before them', ' a', '`b|c`', '`b a|c`'],
  ['words after a path', '.git', 'C:\\|', 'C:\\\\.git|'],
  [
    'bold words between letters, beside another',
    '**a e**',
    '**b** c|d',
    '<strong>b</strong> c<strong>a e|</strong>d',
  ],
  ['lines after a bold word, where they stay plain', 'a\nb', '**c:|**', '<strong>c:</strong>a\nb|'],
  ['a table below a bold line', TABLE, '**a|**', `**a**\n\n${TABLE}\n\n|`],
  ['a table above text', `${TABLE}\n`, 'a\n|b', `a\n\n${TABLE}\n\n|b`],
  [
    'a section with a table in place of an empty item',
    `## a\n${TABLE}`,
    '- |',
    `## a\n${TABLE}\n\n|`,
  ],
  ['a list between paragraphs', '- a\n- b', 'c\n|\nd', 'c\n- a\n- b|\n\nd'],
  [
    'a table with text around it into the middle of a line',
    `b\n\n${TABLE}\n\nc`,
    'a | d',
    `a b\n\n${TABLE}\n\nc| d`,
  ],
])('pastes %s', (_what, copied, marked, expected) => {
  expect(pasteInto(marked, copied)).toBe(expected)
})

test.each([
  [
    'a heading into a sentence',
    '## Rain **soon**',
    'I read | today',
    'I read Rain **soon**| today',
  ],
  ['a list item at the end of a sentence', '- Tea', 'Buy |', 'Buy Tea|'],
  [
    'steps with text between them below a numbered list',
    'Do:\n1. c\n\nThen:\n\n2. d',
    '1. a\n2. b\n\n|',
    '1. a\n2. b\n\nDo:\n1. c\n\nThen:\n\n2. d|',
  ],
  ['a heading after a sentence', '## Rain', 'a.|', 'a.\n## Rain|'],
  ['a heading above a sentence', '## Rain', '|a', '## Rain\n|a'],
  ['a bold sentence directly before a word', '**Yes.**', '|a', '<strong>Yes.|</strong>a'],
  ['words with the space next to them', 'sea ', 'the |sun', 'the sea |sun'],
  ['words without a space that is already there', ' sea ', 'the| sun', 'the sea| sun'],
  ['a word without the space next to it before a comma', 'sea ', 'the |, sun', 'the sea|, sun'],
  ['a word without the space next to it into bold text', 'sea ', 'a **|b|** c', 'a **sea|** c'],
  ['a list into a nested one', '- Tea', '1. a\n   - b|\n2. c', '1. a\n   - b\n   - Tea|\n2. c'],
  [
    'a list in the middle of an item',
    '1. Tea\n2. Milk',
    '1. a\n   1. b|c\n2. d',
    '1. a\n   1. b\n   2. Tea\n   3. Milk\n   4. |c\n2. d',
  ],
])('pastes %s from another program', (_what, copied, marked, expected) => {
  const note = openNote(marked)
  insertBlocks(note.view, parseMarkdown(copied.trim()).blocks, copied)
  expect(note.shown()).toBe(expected)
})
