import { expect, test } from 'vitest'
import { idSchema, newId } from './recordId'

test('creates ids that sort by creation time', async () => {
  const earlier = newId()
  await new Promise((resolve) => setTimeout(resolve, 2))
  expect(newId() > earlier).toBe(true)
})

test.each([
  ['a new id', newId()],
  ['an id in lower case', '9b2e5a34-7c1d-4e8f-a0b1-c2d3e4f5a6b7'],
  ['an id in capitals', '9B2E5A34-7C1D-4E8F-A0B1-C2D3E4F5A6B7'],
])('accepts %s', (_what, text) => {
  expect(idSchema.safeParse(text).success).toBe(true)
})

test.each([
  ['without hyphens', '9b2e5a347c1d4e8fa0b1c2d3e4f5a6b7'],
  ['after a space', ' 9b2e5a34-7c1d-4e8f-a0b1-c2d3e4f5a6b7'],
])('rejects an id %s', (_what, text) => {
  expect(idSchema.safeParse(text).success).toBe(false)
})
