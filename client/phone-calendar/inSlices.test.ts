import { expect, test } from 'vitest'
import { inSlices } from './inSlices'

/** The sizes of the slices, for writes that take this long. */
async function sizesFor(items: number, timeOf: (size: number) => number): Promise<number[]> {
  const sizes: number[] = []
  let now = 0
  await inSlices(Array.from({ length: items }), {
    write: async (slice) => {
      sizes.push(slice.length)
      now += timeOf(slice.length)
    },
    rest: async () => {},
    clock: () => now,
  })
  return sizes
}

test.each([
  ['quick writes', (size: number) => size * 0.1, 100],
  ['slow events', (size: number) => size * 2, 16],
  ['writes that take long whatever they hold', (size: number) => 130 + size * 0.5, 100],
])('%s', async (_what, timeOf, size) => {
  const sizes = await sizesFor(1000, timeOf)
  expect(sizes.at(-2)).toBe(size)
  expect(sizes.reduce((sum, n) => sum + n)).toBe(1000)
})

test('what is not wanted any more ends before the next slice', async () => {
  let written = 0
  const work = inSlices(Array.from({ length: 100 }), {
    write: async (slice) => {
      written += slice.length
    },
    rest: async () => {},
    before: async () => {
      if (written > 0) throw new Error('Called off.')
    },
  })
  await expect(work).rejects.toThrow('Called off.')
  expect(written).toBe(8)
})
