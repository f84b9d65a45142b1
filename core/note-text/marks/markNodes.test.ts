import { expect, test } from 'vitest'
import { green, text, yellow } from '../testNodes'
import { demoteMarks } from './markNodes'

test('names the colour of a yellow highlight right after another highlight', () => {
  expect(demoteMarks([green(text('a')), yellow(text('b'))])).toEqual(
    ['=={green}', 'a', '==', '=={yellow}', 'b', '=='].map(text),
  )
})
