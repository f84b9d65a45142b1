import { expect, test } from 'vitest'
import { emptyFendleWording } from './emptyFendleWording'

test.each([
  [{}, 'Nothing on this fendle yet', undefined],
  [{ kinds: ['recipe', 'file'] }, 'No notes on this fendle yet', undefined],
  [{ kinds: ['recipe'], onlyHere: true }, 'No notes on this fendle yet', 'Show all saves'],
  [{ onlyHere: true, isAllEmpty: false }, 'Nothing filed directly in Dinners', 'Show all saves'],
  [{ lens: 'tasks', isAllEmpty: false }, 'No tasks left here', 'Show all'],
] as const)('an empty page with %j says "%s"', (page, headline, showAll) => {
  const empty = { name: 'Dinners', lens: 'all', onlyHere: false, isAllEmpty: true } as const
  const wording = emptyFendleWording({ ...empty, kinds: [], ...page })
  expect([wording.headline, wording.showAll]).toEqual([headline, showAll])
})
