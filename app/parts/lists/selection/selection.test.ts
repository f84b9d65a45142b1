import { expect, test } from 'vitest'
import { bulkUndoWording, bulkWording, hiddenWording, selectedWording } from './bulkWording'
import { inSteps } from './inSteps'

test.each([
  [1200, 0, 'Archived'],
  [29, 1, 'Archived · 1 unchanged; still selected'],
  [0, 3, 'Nothing changed · 3 remain selected'],
])('reports %d changed and %d unchanged rows as "%s"', (changed, unchanged, words) => {
  expect(bulkWording('Archived', { changed, unchanged })).toBe(words)
})

test.each([
  [3, 3, 'receipt', 'Restored 3'],
  [1, 3, 'receipt', 'Restored 1 · 2 couldn’t be restored'],
  [0, 3, 'failure', 'Couldn’t restore those'],
])('reports %d of %d restored rows as "$3"', (restored, total, kind, text) => {
  expect(bulkUndoWording({ restored, total })).toEqual({ kind, text })
})

test.each([
  [3, 0, '3 SELECTED', null],
  [3, 1, '3 SELECTED, 1 NOT SHOWN', '1 of the selected items isn’t shown in this list.'],
  [3, 2, '3 SELECTED, 2 NOT SHOWN', '2 of the selected items aren’t shown in this list.'],
])('says that of %d selected rows, %d have left the list', (count, hiddenCount, bar, question) => {
  expect(selectedWording({ count, hiddenCount })).toBe(bar)
  expect(hiddenWording({ hiddenCount })).toBe(question)
})

test('keeps the changes made before an error', async () => {
  const ids = Array.from({ length: 4500 }, (_, index) => index)
  const progress: number[] = []
  const write = async (step: readonly number[]) => {
    if (step.includes(4400)) throw new Error('database is locked')
    return step
  }
  const { changes, error } = await inSteps(ids, write, {
    stepSize: 2000,
    onProgress: (done) => progress.push(done),
  })
  expect([changes, progress]).toEqual([ids.slice(0, 4000), [2000, 4000]])
  expect(error).toEqual(new Error('database is locked'))
})
