import { expect, test } from 'vitest'
import { emptyFendleWording } from './emptyFendleWording'

test.each([
  ['a fendle without any content', 'Nothing on this fendle yet', {}, undefined],
  [
    'a fendle with only recipes and files',
    'No notes on this fendle yet',
    { kinds: ['recipe', 'file'] },
    undefined,
  ],
  [
    'a fendle with only recipes, while its sub-fendles are hidden',
    'No notes on this fendle yet',
    { kinds: ['recipe'], onlyHere: true },
    'Show all saves',
  ],
  [
    'a fendle with notes only in its hidden sub-fendles',
    'Nothing filed directly in Dinners',
    { onlyHere: true, isAllEmpty: false },
    'Show all saves',
  ],
  [
    'a list of tasks on a fendle that only has notes',
    'No tasks left here',
    { lens: 'tasks', isAllEmpty: false },
    'Show all',
  ],
] as const)('for %s, the page says "%s"', (_what, headline, page, showAll) => {
  const empty = { name: 'Dinners', lens: 'all', onlyHere: false, isAllEmpty: true } as const
  const wording = emptyFendleWording({ ...empty, kinds: [], ...page })
  expect([wording.headline, wording.showAll]).toEqual([headline, showAll])
})
