import { expect, test } from 'vitest'
import { readRunDigest, totalApplied } from './runDigest'

test('keeps the valid fields of a summary if others are invalid', () => {
  const digest = readRunDigest({
    digest: 'Moved 2.',
    counts: { refiles: { applied: 2.9 }, merges: { applied: 'many' }, deletes: { applied: -1 } },
    truncated: 'tired',
    foundNothing: 'yes',
  })
  expect(digest).toMatchObject({ changeSetId: null, truncated: null, foundNothing: false })
  expect(digest && totalApplied(digest)).toBe(2)
})

test.each([null, 'text', {}, { digest: '' }])('%j isn’t a valid summary', (summary) => {
  expect(readRunDigest(summary)).toBeNull()
})
