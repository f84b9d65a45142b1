import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { libraryForModel } from './askForFendles'

test('shows the fendle that fits best to the model, even if hundreds of others have more notes', () => {
  const fendles = Array.from({ length: 300 }, (_, noteCount) => {
    return { id: newId(), parentId: null, name: `Topic ${noteCount}`, description: null, noteCount }
  })
  const likelyIds = fendles.slice(0, 1).map(({ id }) => id)
  const { idByPath } = libraryForModel({ fendles, likelyIds, corrections: [] })
  expect(idByPath.size).toBe(200)
  expect([...idByPath.keys()]).toContain('Topic 0')
})
