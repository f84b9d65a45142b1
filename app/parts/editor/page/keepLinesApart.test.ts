import type { ChangeSet, EditorState } from '@codemirror/state'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { isInBlock, isInCode } from './noteBlocks'
import { isMarkerLine, styledPartsBetween } from './styledParts'
import { charactersSeen, openNote, write } from './testNote'

// “|” marks the caret. `{…}` inserts text at once, like pasting and dictation.
test.each([
  ['a divider keeps its place when somebody writes above it', 'a\n|\n---', 'b', 'a\nb|\n\n---'],
  ['the empty line above a divider stays', 'a\n|\n---', '<Backspace>', 'a|\n\n---'],
  ['a pasted signature isn’t a heading', '|', '{Ana\n-- \nAna Lopes}', 'Ana\n\n-- \nAna Lopes|'],
  ['a line that begins with two dashes stays as typed', 'a|', '<Enter>-- b', 'a\n-- b|'],
  ['a pasted “===” stays visible', '|', '{a\n===}', 'a\n\\===|'],
  ['a lone dash is no underline', 'a|', '<Enter>-<Enter>b', 'a\n\n-\nb|'],
  ['a tag is text', '|', '{<sigh>}<Enter>b', '\\<sigh>\nb|'],
  ['a name in brackets isn’t a link’s address', '|', '{[}Tom]: yes', '\\[Tom]: yes|'],
  ['a year doesn’t begin a list', '|', '1914. War<Enter>b', '1914\\. War\nb|'],
  ['pasted code without a second fence is text', '|\nb', '{```\nx}', '\\```\nx|\nb'],
  ['code can contain pasted fences', '```\n|\n```', '{```\nx\n```}', '````\n```\nx\n```|\n````'],
  [
    'code stays code below a fence that is indented too far to be one',
    '> a\n> |\n\n```\nb\n```',
    '{    }{```\nx}y',
    '> a\n>     \\```\n> xy|\n\n```\nb\n```',
  ],
  ['text below a typed list stays outside', '|a\nb', '- ', '- |a\n\nb'],
  ['text typed below a quote stays outside', '> a\n> |', '[style.body]b', '> a\n\nb|'],
  ['text moves into a list with Backspace', '- a\n\n|b', '<Backspace><Backspace>', '- a|b'],
  ['Delete at the end of a list joins the text below', '- a|\n\nb', '<Delete>', '- a|b'],
  ['bold lines are joined', '- **a|**\n\n**b**', '<Delete>', '- **a|b**'],
  ['Delete removes a divider below an empty line', 'a|\n\n---\nb', '<Delete>', 'a|\n\nb'],
  ['Delete keeps the empty line above dashes', 'a\n|\n--', '<Delete>', 'a\n|\n--'],
  ['a sign stays when the word before it is deleted', 'a|# 3\nb', '<Backspace>', '|\\# 3\nb'],
  ['a sign stays when a new line begins with it', 'a |- b', '<Enter>', 'a \n|\\- b'],
  ['a stored heading stays one', 'a|\n---', 'b', 'ab|\n---'],
])('%s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})

test.each([
  ['typed', 'She left.|', '<Enter>- b', '- b|\n\n'],
  ['pasted', '|', `{- b\n${'He nodded. '.repeat(5000)}}`, '- b\n\nHe nodded.'],
])(
  'a %s list item keeps apart from the paragraphs of a long chapter',
  (_how, line, keys, after) => {
    const chapter = Array(200).fill('He nodded. '.repeat(30)).join('\n')
    expect(write(`${chapter}\n${line}\n${chapter}`, keys)).toContain(after)
  },
)

test('a list typed line by line has no gaps', () => {
  const note = openNote('|a\nb\nc')
  const { view } = note
  note.type('- ')
  view.dispatch({ selection: { anchor: view.state.doc.toString().indexOf('b') } })
  note.type('- ')
  expect(note.shown()).toBe('- a\n- |b\n\nc')
})

test('text that replaces an empty line added below a quote stays whole', () => {
  const note = openNote('a [b](tel:1)\n> |c\n\n```\nd\n```\n|e')
  const { view } = note
  note.type('1')
  const link = view.state.doc.toString().indexOf('b')
  view.dispatch({ selection: { anchor: link, head: view.state.doc.length - 2 } })
  note.put('2\n3')
  expect(note.shown()).toBe('a 2\n3|\ne')
})

// To search for rare faults, set more rounds and other seeds. That takes minutes.
const { FENDLES_TYPING_ROUNDS: ROUNDS = 500, FENDLES_TYPING_SEED: SEED = 1 } = process.env

const NOTE = `# a
b
c

---
d
- e
- [ ] f
  - g

h
1. i
2. j

> k
> l

m
***

| n | o |
| --- | --- |
| p | q |

r
\`\`\`
s
  t
\`\`\`
u
v`

const PIECES = [
  'x',
  '1',
  ' ',
  '-',
  '=',
  '#',
  '<',
  '>',
  '[',
  ']:',
  '1.',
  '24. ',
  '- ',
  '> ',
  '# ',
  '---',
  '===',
  '    ',
  '<p>',
  '[x]: y',
  '\t',
  '|',
  '```',
  '~~~',
]
const PASTED = [
  'x\n---',
  'x\n===\ny',
  '<p>\nx',
  '- x\ny',
  '> x\ny',
  '\n',
  '[x]: y\n',
  '    x\ny',
  '```\nx',
  '-- \nx',
  '1. x\n2. y',
  'x\n\n',
]

test('writing never changes how other lines look', async () => {
  const key = fc.oneof(
    { weight: 4, arbitrary: fc.constantFrom(...PIECES) },
    { weight: 1, arbitrary: fc.constantFrom(...PASTED) },
    { weight: 3, arbitrary: fc.constantFrom('<Enter>', '<Backspace>', '<Delete>') },
  )
  const change = fc.record({
    from: fc.nat(NOTE.length),
    length: fc.constantFrom(0, 0, 0, 1, 3, 12),
    keys: fc.array(key, { maxLength: 5 }),
  })
  await fc.assert(
    fc.property(fc.array(change, { maxLength: 5 }), (changes) => {
      const { view, press, put, ...note } = openNote('|')
      view.dispatch({ changes: { from: 0, insert: NOTE } })
      // People see tables instead of their Markdown, and can't place the caret there.
      const caretAt = (at: number) => {
        let anchor = Math.min(at, view.state.doc.length)
        while (anchor > 0 && isInBlock(view.state, view.state.doc.lineAt(anchor).to, ['Table']))
          anchor--
        view.dispatch({ selection: { anchor }, userEvent: 'select.pointer' })
        return view.state.selection.main.head
      }
      for (const { from, length, keys } of changes) {
        const [anchor, head] = [caretAt(from), caretAt(from + length)]
        view.dispatch({ selection: { anchor, head }, userEvent: 'select.pointer' })
        for (const key of keys) {
          const before = view.state
          // A table shows its Markdown while the caret is directly beside it.
          const { main } = before.selection
          const isInTable = (at: number) => isInBlock(before, before.doc.lineAt(at).to, ['Table'])
          if (isInTable(main.from) || isInTable(main.to)) break
          const count = note.countChanges()
          const line = before.doc.lineAt(main.from)
          // A fence typed in code ends it there.
          const isInside = !main.empty || isInCode(before, main.from) || /^\d/.test(line.text)
          if ((/^[`~]/.test(key) && isInside) || isMarkerLine(before, line)) continue
          if (/^<[A-Z]/.test(key)) press(key.slice(1, -1) as 'Enter')
          else put(key)
          const head = view.state.selection.main.head
          // Backspace at the start of code turns it into text.
          const hasEndedCode =
            key === '<Backspace>' &&
            isInCode(before, before.selection.main.head) &&
            !isInCode(view.state, head)
          if (note.countChanges() === count || hasEndedCode) continue
          const [expected, seen] = looks(before, view.state, note.changes(count))
          if (JSON.stringify(expected) !== JSON.stringify(seen))
            expect({ key, text: view.state.doc.toString(), seen }).toEqual({
              key,
              text: before.doc.toString(),
              seen: expected,
            })
        }
      }
    }),
    { seed: Number(SEED), numRuns: Number(ROUNDS) },
  )
})

/** The looks of all lines that weren't changed, before and after the change. */
function looks(before: EditorState, after: EditorState, changes: ChangeSet): [string[], string[]] {
  const { from, to } = before.selection.main
  const [lookBefore, lookAfter] = [lookIn(before), lookIn(after)]
  const caret = after.doc.lineAt(after.selection.main.head).number
  const pairs: [string, string][] = []
  for (let number = 1; number <= before.doc.lines; number++) {
    const line = before.doc.line(number)
    const [start, end] = [changes.mapPos(line.from, 1), changes.mapPos(line.to, -1)]
    const isChosen = from <= line.to && line.from <= to
    if (isChosen || /^[ \t]*\\?(?:```|~~~)?$/.test(line.text) || end <= start) continue
    const next = after.doc.lineAt(start).number
    const look = lookBefore(number)
    // Text that belongs to a list item or quote follows it.
    const isAttached = look.includes('in-item') || (/^quote/.test(look) && !line.text.includes('>'))
    if (next !== caret && !isAttached) pairs.push([look, lookAfter(next)])
  }
  return [pairs.map(([old]) => old), pairs.map(([, next]) => next)]
}

function lookIn(state: EditorState): (line: number) => string {
  const parts = styledPartsBetween(state, { from: 0, to: state.doc.length })
  return (number) => {
    const { from, to } = state.doc.line(number)
    const styles = parts.flatMap((part) => {
      if (part.kind === 'marker' && from <= part.from && part.to <= to) return [part.marker.kind]
      const isBlock = part.kind === 'line' && part.at === from && part.style !== 'gap'
      // Nested items move out if the item above them becomes text.
      return isBlock ? [part.style] : []
    })
    const characters = charactersSeen(state.doc.toString(), parts, from, to)
    return [...styles, ...characters].join(' ')
  }
}
