import { expect, test } from 'vitest'
import { titleCommit } from './titleCommit'

const LONG = `${'Ask the '.repeat(20)}neighbour`

test.each([
  ['Buy milk', ' Buy\n 2 teas: ', 'Buy 2 teas:'],
  ['Buy milk', 'Buy  milk ', 'Buy milk'],
  ['Buy milk', ' ', 'Buy milk'],
  [LONG, `${LONG}s`, `${LONG}s`],
])('when the title %j is edited to %j, the task is called %j', (title, draft, name) => {
  expect(titleCommit(title, draft)).toEqual(
    name === title ? { kind: 'keep' } : { kind: 'rename', name },
  )
})
