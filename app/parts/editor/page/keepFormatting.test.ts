import { EditorState, type Line, type Text } from '@codemirror/state'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { lettersOf } from '@fendles/core/note-text/letters'
import { inlinePlainText } from '@fendles/core/note-text/tidyInlines'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { runFormat } from './formatCommands'
import { isInBlock } from './noteBlocks'
import { styledPartsBetween } from './styledParts'
import { charactersSeen, noteAfterTyping, openNote, write } from './testNote'

const bold = '[mark.bold]'

// “|” marks the caret, two mark a selection. `{…}` inserts text at once, like dictation.
test.each([
  [
    'a new line stays bold if bold is on',
    '|',
    `${bold}My day<Enter>It rained.`,
    '**My day**\n**It rained.|**',
  ],
  [
    'a list started below a bold line is bold too',
    '**Shops|**',
    '<Enter>- Tea',
    '**Shops**\n- **Tea|**',
  ],
  [
    'the items of a checklist typed in bold are bold',
    '|',
    `${bold}{[]} Tea<Enter>Jam`,
    '- [ ] **Tea**\n- [ ] **Jam|**',
  ],
  [
    'a typed row of asterisks stays as it is',
    'He left.|',
    '<Enter>* * *<Enter>Later',
    'He left.\n* * *\nLater|',
  ],
  ['Enter inside bold words keeps both lines bold', '**My |day**', '<Enter>', '**My** \n|**day**'],
  [
    'Enter inside a highlight keeps both lines highlighted',
    '=={blue}sea| view==',
    '<Enter>',
    '=={blue}sea==\n| =={blue}view==',
  ],
  [
    'Enter inside a link keeps both lines linked',
    '[my |wife](tel:1)',
    '<Enter>',
    '[my](tel:1) \n|[wife](tel:1)',
  ],
  [
    'brackets typed inside a link stay in it',
    '[my |wife](tel:1)',
    '{[}dear] ',
    '[my \\[dear\\] |wife](tel:1)',
  ],
  ['the item after a bold one is bold too', '- **Milk|**', '<Enter>Tea', '- **Milk**\n- **Tea|**'],
  [
    'a tick doesn’t get the formatting chosen for the next word',
    '- [ ] Pack |',
    '[mark.strike]<Mod-Enter>',
    '- [x] Pack |',
  ],
  [
    'text is plain after turning bold on and off again',
    'Dinner |',
    `${bold}${bold}was good, thanks.`,
    'Dinner was good, thanks.|',
  ],
  [
    'correcting a bold word after turning bold off keeps all of it bold',
    'a |',
    `${bold}verry${bold}<Backspace><Backspace>y nice`,
    'a **very nice|**',
  ],
  [
    'dictated text is bold only while bold is on',
    'Then|',
    `${bold}{ we went home.}${bold}{ It rained.}`,
    'Then **we went home.** It rained.|',
  ],
  ['a typed backslash stays visible', '|', 'C:\\.git \\*', 'C:\\\\.git \\\\\\*|'],
  ['a typed formula stays as it is', '|', '**so** $\\;x\\,y$ \\', '**so** $\\;x\\,y$ \\|'],
  [
    'a typed formula over several lines stays as it is',
    '|',
    '$$<Enter>1 & 2 \\\\<Enter>3 & 4<Enter>$$',
    '$$\n1 & 2 \\\\\n3 & 4\n$$|',
  ],
  ['typed code stays as it is', '|', '`a\\.b\\\\c` or', '`a\\.b\\\\c` or|'],
  ['brackets can be bold', 'Hello|', `${bold}(yes)${bold} so`, 'Hello<strong>(yes)</strong> so|'],
  [
    'spaces around bold words stay outside the markers',
    'Bring|',
    `${bold} warm red ${bold}socks`,
    'Bring **warm red** socks|',
  ],
  [
    'turning bold off keeps the underline',
    'a |',
    `${bold}[mark.underline]b c${bold} d`,
    'a ++**b c** d|++',
  ],
  [
    'text typed after a bold colon can be plain',
    '**There:|**',
    `${bold}QQ`,
    '<strong>There:</strong>QQ|',
  ],
  ['turning bold on without typing adds no markers', 'tea |', bold, 'tea |'],
  ['correcting the first bold letter keeps bold on', 'a |', `${bold}v<Backspace>bc`, 'a **bc|**'],
  ['an asterisk typed between bold numbers stays visible', '**5|**', ' * 3', '**5 * 3|**'],
  [
    'an address typed directly before a link leaves the link as it is',
    '|[Tom](tel:1)',
    'https://a.example/b by ',
    'https://a.example/b by |[Tom](tel:1)',
  ],
  [
    'an address stays apart from the bold word that Backspace moves behind it',
    'https://a.example\n|**Tom**',
    '<Backspace>',
    '[https://a.example](https://a.example)|**Tom**',
  ],
  ['an asterisk typed after a bold word is text', '**Tea| for two**', '*', '**Tea\\*| for two**'],
  ['Backspace takes back an “_” that made words italic', '|', '_a_<Backspace>b_c', '_ab_c|'],
  ['mail addresses stay links', '[a@b.de](mailto:a@b.de) c|', 'd', 'a@b.de cd|'],
  [
    'signs stay visible when the text between them is deleted',
    'a==b|, c|==d',
    '<Backspace>',
    'a\\=\\=b|\\=\\=d',
  ],
  [
    'words selected from inside the first to inside the last get a highlight',
    'a b|c d|e f',
    '[highlight.green]',
    'a =={green}b|c d|e== f',
  ],
  ['a plain line moved above a bold one stays plain', '**a**\nb|', '<MoveLineUp>', 'b|\n**a**'],
])('%s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})

test.each([
  [
    'partly bold text',
    'We were **very |tired** and went| home.',
    '<Backspace>',
    'We were **very** | home.',
  ],
  [
    'partly bold text by typing over it',
    'We were **very |tired** and went| home.',
    'sad',
    'We were **very sad|** home.',
  ],
  ['half a link', 'See [my |wife](tel:1) and| me', '<Backspace>', 'See [my](tel:1) | me'],
  ['a link that is typed over', 'See [|my wife|](tel:1)', 'Bo', 'See Bo|'],
  ['all words of a link', 'See [|my wife|](tel:1) now', '<Delete>', 'See | now'],
  ['the last word of a link', 'See [my wife](tel:1)|', '<Mod-Backspace>', 'See [my ](tel:1)|'],
  ['the last letter of a link', 'See [soup](tel:1)|', '<Backspace>', 'See [sou](tel:1)|'],
  ['the first of several bold letters', 'a |**b c**', '<Delete>', 'a | **c**'],
  ['the only bold letter', 'a **b|** c', '<Backspace>', 'a | c'],
  ['an emoji with its skin tone', 'Yes 👍🏽|', '<Backspace>', 'Yes |'],
  ['an emoji with a skin tone in the middle', 'Yes 👩🏽‍🍳|', '<Backspace>', 'Yes |'],
  ['the flag of Scotland', 'Yes 🏴󠁧󠁢󠁳󠁣󠁴󠁿|', '<Backspace>', 'Yes |'],
  ['a digit in a box', 'Yes 1️⃣|', '<Backspace>', 'Yes |'],
  ['a line break between bold words', '**a**\n|**b**', '<Backspace>', '**a|b**'],
  ['a list item by typing over it', '- |a\n|- b', 'c', '- c|\n- b'],
  [
    'the end of a line and the line break before a list item',
    'My |day\n|- Tea',
    '<Backspace>',
    'My |Tea',
  ],
  [
    'the end of an item and the line break after it, by pressing Enter',
    '- My |day\n|- Tea',
    '<Enter>',
    '- My \n- |Tea',
  ],
  [
    'the end of an item and the start of some code, by pressing Enter',
    '- |a\n```\nb| c\nd\n```',
    '<Enter>',
    '-  \n- |\n```\nc\nd\n```',
  ],
  ['a whole list item', '|- a\n|- b', '<Backspace>', '- |b'],
  ['a done task above an open one', '- [x] |a\n- [ ] |b', '<Backspace>', '- [ ] |b'],
  ['a task above a bold one', '- [x] |a\n- [ ] **|b**', '<Backspace>', '- [ ] |**b**'],
  ['a done task by typing over it', '- [x] |a\n- [ ] |b', 'c', '- [x] c|\n- [ ] b'],
  ['a task by typing over its whole line', 'a\n|- [ ] b\n|- c', 'd', 'a\n- [ ] d|\n- c'],
  ['the text of an item, up to its bullet', 'a\n|- b|\n- c', '<Backspace>', 'a\n- |\n- c'],
  ['a date by typing over it', 'a\n|24. May|', 'b', 'a\nb|'],
  ['a whole heading', '## |a\n|b', '<Backspace>', '|b'],
  ['the first numbered item', '1. |a\n2. |b\n3. c', '<Backspace>', '1. |b\n2. c'],
  ['all text and the empty item below it', '|a\n- |', '<Backspace>', '|'],
])('keeps the remaining formatting after deleting %s', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})

test('places the caret after a letter typed over a selection that ends between markers', () => {
  const { view, shown } = openNote('a ***|b*|**')
  // CodeMirror then reads a marker too many from the page, and no caret.
  view.dispatch({ changes: { from: 5, to: 8, insert: 'c' }, userEvent: 'input.type' })
  expect(shown()).toBe('a ***c|***')
})

test.each([
  ['bold markers', '|', '**a** b', '**a** b|'],
  [
    'the markers of several formats',
    '__a__ |',
    '*b* `c` ~~d~~ ==e==',
    '__a__ *b* `c` ~~d~~ ==e==|',
  ],
  ['brackets after bold words', '**a** |', '(b) c', '**a** (b) c|'],
  ['a link', '|', '{[}menu](https://a.example/b) c', '[menu](https://a.example/b) c|'],
  ['brackets in code', '|', '`f{[}x](y)`', '`f[x](y)`|'],
])('keeps %s exactly as typed', (_what, before, keys, after) => {
  expect(write(before, keys)).toBe(after)
})

test('makes no link of typed brackets without an address, because it would hide words', () => {
  expect(write('|', '**f** {[}λx. x smokes](John)')).toBe('**f** \\[λx. x smokes](John)|')
})

test.each([
  ['a checklist', '[list.checklist]eggs', '- [ ] eggs|'],
  ['a heading', '[style.heading]Shops', '## Shops|'],
  ['a quote', '[block.quote]he said', '> he said|'],
  ['code', '[style.monospace]x = 1<Enter>y = 2', '```\nx = 1\ny = 2|\n```'],
  ['bold items', `[list.bulleted]${bold}a<Enter>b`, '- **a**\n- **b|**'],
])('formats an empty line as %s', (_what, keys, after) => {
  expect(write('Shopping\n|', keys)).toBe(`Shopping\n${after}`)
})

test.each([
  [
    'add to the same bold words',
    '**hot|** tea',
    ' red',
    '**hot|** tea',
    ' big',
    '**hot red big** tea',
  ],
  [
    'format and edit the same words',
    'a |hot tea| x',
    bold,
    'a hot| tea x',
    'ter',
    'a **hotter tea** x',
  ],
])('merges the changes of two people who %s', (_what, mine, myKeys, theirs, theirKeys, after) => {
  const [a, b] = [noteAfterTyping(mine, myKeys), noteAfterTyping(theirs, theirKeys)]
  const text = EditorState.create({ doc: mine.replaceAll('|', '') }).doc
  const both = b.changes().map(a.changes())
  expect(both.apply(a.changes().apply(text)).toString()).toBe(after)
})

test('keeps Markdown as it was typed', async () => {
  const part = fc.constantFrom(
    'a',
    'b.',
    '1',
    ' ',
    '*',
    '**',
    '_',
    '__',
    '~',
    '==',
    '++',
    '`',
    '[a](tel:1)',
  )
  await fc.assert(
    fc.property(fc.array(part, { maxLength: 14 }), (parts) => {
      const typed = `x${parts.join('')}`
      expect(write('|', typed.replaceAll('[', '{[}'))).toBe(`${typed}|`)
    }),
    { seed: 1, numRuns: 2000 },
  )
})

test('keeps typed text and hides all markers, whatever keys and buttons are pressed', async () => {
  const key = fc.oneof(
    { weight: 4, arbitrary: fc.constantFrom('a', 'b', ' ', '.', '(', ':', ' c d', '\n') },
    fc.constantFrom('<Backspace>', '<Delete>', '<Enter>', '[mark.bold]', '[mark.italic]'),
    fc.constantFrom('[mark.underline]', '[highlight.green]', '[mark.strike]'),
    fc.record({ from: fc.nat(14), length: fc.constantFrom(0, 0, 1, 4) }),
  )
  await fc.assert(
    fc.property(fc.array(key, { maxLength: 25 }), (keys) => {
      const note = openNote('|')
      let expected = ''
      let [from, to] = [0, 0]
      const replace = (start: number, end: number, words: string) => {
        // Typing over a selected paragraph keeps the line break after it.
        const isParagraph = words !== '' && /(^|\n)$/.test(expected.slice(0, start))
        const rest = isParagraph && start < end && expected[end - 1] === '\n' ? end - 1 : end
        expected = expected.slice(0, Math.max(0, start)) + words + expected.slice(rest)
        from = to = Math.max(0, start) + words.length
      }
      for (const key of keys) {
        if (typeof key === 'object') {
          const offsets = caretOffsetsIn(note.view.state.doc)
          from = Math.min(key.from, expected.length)
          to = Math.min(key.from + key.length, expected.length)
          const selection = { anchor: offsets[from] ?? 0, head: offsets[to] ?? 0 }
          note.view.dispatch({ selection, userEvent: 'select.pointer' })
        } else if (key.startsWith('[')) {
          runFormat(note.view, key.slice(1, -1) as FormatCommand)
        } else if (key === '<Backspace>') {
          note.press('Backspace')
          replace(from === to ? from - 1 : from, to, '')
        } else if (key === '<Delete>') {
          note.press('Delete')
          // At the end of a line with text, Delete also removes the indentation of the next line.
          const hasWords = to > 0 && expected[to - 1] !== '\n'
          const length = (hasWords && /^\n */.exec(expected.slice(to))?.[0].length) || 1
          replace(from, from === to ? to + length : to, '')
        } else {
          if (key === '<Enter>') note.press('Enter')
          else note.put(key)
          replace(from, to, key === '<Enter>' ? '\n' : key)
        }
        // With this much indentation, text becomes code.
        if (/^ {4}/m.test(expected)) return
        expect(visibleText(note.view.state.doc)).toBe(expected)
      }
    }),
    { seed: 1, numRuns: 2000 },
  )
})

const linesOf = (text: Text) =>
  Array.from({ length: text.lines }, (_, index) => text.line(index + 1))

const visibleText = (text: Text) =>
  linesOf(text)
    .map((line) => inlinePlainText(lettersOf(line.text).map(({ node }) => node)))
    .join('\n')

/** Where the caret can be: before each character and at the end of each line. */
const caretOffsetsIn = (text: Text) =>
  linesOf(text).flatMap((line) => {
    const letters = lettersOf(line.text)
    return [...letters.map(({ from }) => from), letters.at(-1)?.to ?? 0].map((at) => line.from + at)
  })

// To search for rare faults, set more rounds and other seeds. That takes minutes.
const { FENDLES_TYPING_ROUNDS: ROUNDS = 500, FENDLES_TYPING_SEED: SEED = 1 } = process.env

test('keeps formatting and hides all markers, whatever is typed or deleted', async () => {
  // Capital letters are bold, except for the link's G. Small letters aren't. The test types only
  // digits and spaces, so every letter is from this note.
  const note = `## a **B**
c **D** f [G](tel:1) ==h==

- [ ] i **J**
  1. **K** l

---
> m **N O** p

\`\`\`
q
r
\`\`\`
**S** t

| u | **V** |
| --- | --- |
| w | **X** |

![](fendles://attachment/p)
**Y** [z](fendles://attachment/f)`
  const place = fc.nat(note.length)
  const key = fc.constantFrom('1', ' ', '2 3', '4\n\n5', '<Enter>', '<Backspace>', '<Delete>')
  const change = fc.record({
    from: place,
    to: fc.option(place),
    keys: fc.array(key, { maxLength: 4 }),
  })
  await fc.assert(
    fc.property(fc.array(change, { maxLength: 8 }), (changes) => {
      const { view, press, put } = openNote('|')
      // Added afterwards, because `openNote` would take the "|" in the table for the caret.
      view.dispatch({ changes: { from: 0, insert: note } })
      // People see tables and files instead of their Markdown, and can't place the caret there.
      const isDrawn = ({ text, to }: Line) =>
        text.includes('fendles:') || isInBlock(view.state, to, ['Table'])
      const caretAt = (at: number) => {
        let anchor = Math.min(at, view.state.doc.length)
        while (anchor > 0 && isDrawn(view.state.doc.lineAt(anchor))) anchor--
        view.dispatch({ selection: { anchor }, userEvent: 'select.pointer' })
        return view.state.selection.main.head
      }
      for (const { from, to, keys } of changes) {
        const [anchor, head] = [caretAt(from), caretAt(to ?? from)]
        view.dispatch({ selection: { anchor, head }, userEvent: 'select.pointer' })
        for (const key of keys) {
          if (key.startsWith('<')) press(key.slice(1, -1) as 'Enter')
          else put(key)
          const { doc } = view.state
          // With this much indentation, text becomes code.
          if (/ {4}/.test(doc.toString())) return
          const parts = styledPartsBetween(view.state, { from: 0, to: doc.length })
          const characters = linesOf(doc)
            .filter((line) => !isDrawn(line))
            .flatMap(({ from, to }) => charactersSeen(doc.toString(), parts, from, to))
          const wrong = characters.filter(
            (one) => !/^[\d\s]|^[A-FH-Z] .*strong|^G|^[a-z](?!.*strong)/.test(one),
          )
          expect(wrong).toEqual([])
        }
      }
    }),
    { seed: Number(SEED), numRuns: Number(ROUNDS) },
  )
})
