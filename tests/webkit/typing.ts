import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { base64OfBytes } from '@fendles/core/values/base64'
import { buildEditorPage } from '../../scripts/buildEditorPage'

// Types into the note editor in WebKit, the engine of iPhones. It handles keys and composed words, as in Japanese,
// differently from Chromium, where all other tests run. Started by hand after changes to the editor or to CodeMirror:
//   apt-get install xvfb python3-gi gir1.2-webkit2-4.1
//   npx tsx tests/webkit/typing.ts

/** The text before, with the selection between two "|", what is typed, and the text with the caret afterwards. */
const CASES: readonly [before: string, typed: readonly string[], after: string][] = [
  ['||', ['日本', '語'], '日本語|'],
  ['ab||d', ['c'], 'abc|d'],
  ['- [ ] ||', ['Milk'], '- [ ] Milk|'],
  ['> ||', ['So'], '> So|'],
  ['- a\nb\n||', ['So'], '- a\nb\nSo|'],
  ['1. a\n2. **b||**', ['So', 'So'], '1. a\n2. **bSoSo|**'],
  ['**ab|c|** x', ['So'], '**abSo|** x'],
  ['**|ab|**', ['So'], '**So|**'],
  ['- [|Sun|](tel:1) x', ['Sol'], '- Sol| x'],
  ['**a|b** **c|d**', ['So'], '**aSo|d**'],
  ['- **a |b*|* c', ['So'], '- **a So|** c'],
  ['One\n|Two\n|Three', ['2'], 'One\n2|\nThree'],
  ['|1. **a** b|', ['So'], 'So|'],
  ['One |two| three', ['<Enter>'], 'One \n| three'],
  ['One\nt|wo\nth|ree', ['<Enter>'], 'One\nt\n|ree'],
  ['- a||', ['<Enter>', 'So'], '- a\n- So|'],
  ['```\na||\n```', ['<Backspace>'], '```\n|\n```'],
  ['One\n||\nTwo', ['<Backspace>'], 'One|\nTwo'],
  // From the start of the text, the left arrow leads to the title.
  ['||', ['<Left>', '日本', '語'], '日本語|'],
]

const notes = CASES.map(([before, typed]) => {
  const [above = '', selected = '', below = ''] = before.split('|')
  const state = initialNoteState({ title: '', body: above + selected + below })
  const open = {
    type: 'open',
    noteId: before,
    state: base64OfBytes(state),
    readOnly: false,
    textScale: 1,
    placeholder: 'Write something',
    head: { titlePlaceholder: 'Title', dateLine: '' },
  }
  const select = { type: 'select', start: above.length, end: above.length + selected.length }
  return { messages: [open, select], typed }
})
buildEditorPage()
const page = readFileSync(
  join(import.meta.dirname, '../../app/parts/editor/page/dist/editor.html'),
  'utf8',
)
const printed = execFileSync(
  'xvfb-run',
  ['-a', '/usr/bin/python3', join(import.meta.dirname, 'typeInWebKit.py')],
  { input: JSON.stringify([page, notes]), encoding: 'utf8' },
)
const results = printed.trim().split('\n')
for (const [index, [before, typed, after]] of CASES.entries()) {
  const result = JSON.parse(results[index] ?? '""')
  if (result === after) continue
  process.exitCode = 1
  console.error(`${JSON.stringify(before)} and ${typed} gave ${JSON.stringify(result)}`)
}
console.log(`Typed into ${results.length} notes.`)
