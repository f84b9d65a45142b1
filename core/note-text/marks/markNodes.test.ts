import { expect, test } from 'vitest'
import { green, text, yellow } from '../testNodes'
import { demoteMarks } from './markNodes'

test('writes even the default colour, yellow, if another highlight comes right before', () => {
  expect(demoteMarks([green(text('a')), yellow(text('b'))])).toEqual(
    ['=={green}', 'a', '==', '=={yellow}', 'b', '=='].map(text),
  )
})
