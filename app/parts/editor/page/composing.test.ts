import { expect, test } from 'vitest'
import { prepareForComposing } from './composing'
import { openNote } from './testNote'

test('a composed word stays whole if somebody else adds a line with the same formatting above it', () => {
  const { view, press } = openNote('*Milk|*')
  // Like the keyboard of an Android phone.
  const editContext = new EventTarget()
  Object.assign(view, { contentDOM: { editContext } })
  prepareForComposing(view)
  const write = (letter: string) =>
    view.dispatch({ ...view.state.replaceSelection(letter), userEvent: 'input.type.compose' })
  press('Enter')
  editContext.dispatchEvent(new Event('compositionstart'))
  write('T')
  view.dispatch({ changes: { from: '*Milk*\n'.length, insert: '*Eggs*\n' } })
  write('ea')
  editContext.dispatchEvent(new Event('compositionend'))
  expect(view.state.doc.toString()).toBe('*Milk*\n*Eggs*\n*Tea*')
})
