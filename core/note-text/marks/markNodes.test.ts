import { expect, test } from 'vitest'
import { green, text, yellow } from '../testNodes'
import { demoteMarks } from './markNodes'

test('two highlights in a row part where their signs meet', () => {
  expect(demoteMarks([green(text('a')), yellow(text('b'))])).toEqual(
    ['=={green}', 'a', '==', '=={yellow}', 'b', '=='].map(text),
  )
})
