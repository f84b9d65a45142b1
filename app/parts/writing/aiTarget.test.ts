import { expect, test } from 'vitest'
import { aiTargetLine, captureAiTarget, NOTE_TARGET, textToSend } from './aiTarget'

/** Selects the text between "<" and ">". */
function select(marked: string) {
  const start = marked.indexOf('<')
  const end = marked.indexOf('>') - 1
  const content = marked.replace(/[<>]/g, '')
  return { content, target: captureAiTarget({ start, text: content.slice(start, end) }) }
}

test.each([
  ['a <plain> word', 'plain'],
  ['**<bold>** words', '**bold**'],
  ['**_<both>_**', '**_both_**'],
  ['**<half> bold**', 'half'],
  ['a [<label>](https://a.example) b', '[label](https://a.example)'],
  ['\\<*>', '\\*'],
  ['- [ ] <Buy milk>', '- [ ] Buy milk'],
  ['- [ ] Buy <milk>', 'milk'],
  ['## <Trip> ##', '## Trip'],
  ['One\n<\nTwo\n\n**Three**\n>', 'Two\n\n**Three**'],
  ['- <One\n- **Two>**', '- One\n- **Two**'],
])('sends the selection in %j as %j', (marked, selection) => {
  const { content, target } = select(marked)
  const selectionStart = content.indexOf(selection)
  expect(textToSend(content, target)).toEqual({ selection, selectionStart })
})

test.each([
  ['finds the selected text again after text was added before it', 'Now: buy milk', 9],
  ['gives up if the selected text occurs twice now', 'no milk, milk', null],
  ['gives up if the selected text was deleted', 'Buy', null],
])('%s', (_, content, selectionStart) => {
  const { target } = select('Buy <milk>')
  const sent = selectionStart === null ? null : { selection: 'milk', selectionStart }
  expect(textToSend(content, target)).toEqual(sent)
})

test('uses the whole note if only white space is selected', () => {
  expect(select('One< \n>Two').target).toBe(NOTE_TARGET)
  expect(textToSend('One', NOTE_TARGET)).toEqual({})
})

test('shows the selected text without its Markdown', () => {
  expect(aiTargetLine(select('<- [ ] **Buy**\n\nmilk> now').target)).toBe('“Buy milk”')
})
