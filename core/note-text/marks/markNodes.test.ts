import { expect, test } from 'vitest'
import { green, text, yellow } from '../testNodes'
import { demoteMarks } from './markNodes'

test('writes the colour of a yellow highlight if another highlight comes right before it', () => {
  expect(demoteMarks([green(text('a')), yellow(text('b'))])).toEqual(
    ['=={green}', 'a', '==', '=={yellow}', 'b', '=='].map(text),
  )
})
