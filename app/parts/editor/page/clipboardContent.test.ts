import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { clipboardContent } from './clipboardContent'
import { selectedMarkdown } from './copying'
import { adaptToCaret } from './paste'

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
  ['a picture', '![](fendles://attachment/a)', 'Picture', '<div>Picture</div>'],
  [
    'a list with text directly below it',
    '- [x] **Milk**\n  - Oat\nSee *you*',
    '☑ Milk\n  • Oat\nSee you',
    '<div><ul><li style="list-style:none">☑ <strong>Milk</strong></li></ul></div><div style="margin-left:2ch"><ul><li>Oat</li></ul></div><div><div>See <em>you</em></div></div>',
  ],
])('copies %s as people see it', (_what, markdown, text, html) => {
  const copied = clipboardContent({ forNotes: markdown, forOtherPrograms: markdown })
  expect(copied.text).toBe(text)
  expect(copied.html).toMatch(/^<div data-fendles-words="[^"]*">/)
  expect(copied.html.slice(copied.html.indexOf('>') + 1, -'</div>'.length)).toBe(html)
})

test.each([
  ['the end of a bold word with its markers', 'a **b|old** and| c', '**old** and', '**old** and'],
  [
    'the middle of a bold word with markers only for other programs',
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
])('copies %s', (_what, marked, forOtherPrograms, forNotes) => {
  const [before = '', chosen = '', after = ''] = marked.split('|')
  const state = EditorState.create({ doc: before + chosen + after })
  const range = { from: before.length, to: before.length + chosen.length }
  expect(selectedMarkdown(state, range)).toEqual({ forNotes, forOtherPrograms })
})

const INNER = '- a\n  - b\n    |- [ ] c\n      1. d\n  - e|'

test.each([
  ['an empty note', '|', '- [ ] c\n  1. d\n- e'],
  ['a line under words', 'Then\n|', 'Then\n- [ ] c\n  1. d\n- e'],
  ['a line under an item', '- f\n|', '- f\n  - [ ] c\n    1. d\n  - e'],
  ['an item', '- f\n  - |', '- f\n  - c\n    1. d\n  - e'],
])('copies part of a nested list to %s', (_where, marked, expected) => {
  const [before = '', chosen = '', after = ''] = INNER.split('|')
  const from = EditorState.create({ doc: before + chosen + after })
  const copied = selectedMarkdown(from, { from: before.length, to: before.length + chosen.length })
  expect(copied.forOtherPrograms).toBe('- [ ] c\n  1. d\n- e')
  const doc = marked.replace('|', '')
  const to = EditorState.create({ doc, selection: { anchor: marked.indexOf('|') } })
  expect(doc + adaptToCaret(to, copied.forNotes)).toBe(expected)
})

test.each([
  ['bold words with their formatting', ' **b**', ' **b**'],
  ['a list item without its bullet', '- b', 'b'],
  ['a heading as plain text', '## b', 'b'],
])('pastes %s after other text', (_what, copied, expected) => {
  const state = EditorState.create({ doc: 'a', selection: { anchor: 1 } })
  expect(adaptToCaret(state, copied)).toBe(expected)
})
