import { expect, test } from 'vitest'
import { green, text, yellow } from '../testNodes'
import { demoteMarks } from './markNodes'

test('separates two adjacent highlights where their markers meet', () => {
  expect(demoteMarks([green(text('a')), yellow(text('b'))])).toEqual(
    ['=={green}', 'a', '==', '=={yellow}', 'b', '=='].map(text),
  )
})
