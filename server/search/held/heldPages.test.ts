import { describe, expect, test } from 'vitest'
import { type PageOptions, paginateHeldText } from './heldPages'
import { validateHeldTextProof } from './heldProof'
import { HELD_TEXT_FORMAT } from './heldText'
import { canonicalizeHeldText } from './heldView'

const options = { revision: 1, representation: 'markdown' }
// The held text is “a\nb\né👩”, in five blocks: three lines and the breaks between them.
const held = canonicalizeHeldText('a\n**b**\ne\u0301👩', options)
const range = (start: number, end: number) => ({ start, end })

describe('a quote', () => {
  test.each([
    ['matches the text', { range: range(2, 5), quote: 'b\né' }],
    ['is empty', { format: HELD_TEXT_FORMAT, range: range(0, 0), quote: '' }],
  ])('is accepted if it %s', (_case, proof) => {
    expect(validateHeldTextProof(held, proof)).toEqual({ ok: true })
  })

  test.each([
    ['has another format', { format: 'x', range: range(0, 1), quote: 'a' }, 'wrong_format'],
    ['ends past the text', { range: range(0, 99), quote: 'a' }, 'invalid_range'],
    ['ends before it starts', { range: range(2, 1), quote: '' }, 'invalid_range'],
    ['splits a character', { range: range(5, 6), quote: '\ud83d' }, 'split_grapheme'],
    ['differs from the text', { range: range(0, 1), quote: 'b' }, 'quote_mismatch'],
  ])('is refused if it %s', (_case, proof, reason) => {
    expect(validateHeldTextProof(held, proof)).toEqual({ ok: false, reason })
  })

  test('is refused in a text with the view "stored"', () => {
    const stored = canonicalizeHeldText('a', { ...options, view: 'stored' })
    expect(validateHeldTextProof(stored, { range: range(0, 1), quote: 'a' })).toEqual({
      ok: false,
      reason: 'wrong_format',
    })
  })
})

describe('a page of blocks', () => {
  const idOf = (index: number) => held.blocks[index]?.id ?? null

  test.each<[string, PageOptions, [from: number, to: number, next: number]]>([
    ['the first one', { take: 2 }, [0, 2, 2]],
    ['the next one', { take: 2, afterBlockId: idOf(2) ?? '' }, [2, 4, 4]],
    ['the last one', { take: 2, afterBlockId: idOf(4) ?? '' }, [4, 5, 5]],
    // If a page around a range doesn't begin at the first block, the next page does.
    ['around a word', { around: range(2, 3), before: 1, after: 1 }, [1, 4, 0]],
    ['around the start', { around: range(0, 1) }, [0, 1, 1]],
    ['around the end', { around: range(7, 7) }, [4, 5, 0]],
  ])('contains the requested blocks if it is %s', (_case, page, [from, to, next]) => {
    expect(paginateHeldText(held, page)).toMatchObject({
      ok: true,
      blocks: held.blocks.slice(from, to),
      nextBlockId: idOf(next),
    })
  })

  test('maps its text to the stored text, including the removed "**" before and after it', () => {
    const page = paginateHeldText(held, { around: range(2, 3) })
    const stored = page.ok && page.maps.map((map) => map.stored)
    expect(stored).toEqual([
      { start: 2, end: 4 },
      { start: 4, end: 5 },
      { start: 5, end: 7 },
    ])
  })

  test.each<[string, PageOptions, string]>([
    ['has no blocks', { take: 0 }, 'invalid_page_size'],
    ['has half a block', { before: 0.5 }, 'invalid_page_size'],
    ['follows an unknown block', { afterBlockId: 'x' }, 'invalid_boundary'],
    [
      'is defined by both a block and a range',
      { afterBlockId: idOf(1) ?? '', around: range(0, 1) },
      'invalid_boundary',
    ],
    ['is around a range past the text', { around: range(0, 99) }, 'invalid_range'],
    ['is around half a character', { around: range(6, 7) }, 'split_grapheme'],
  ])('is refused if it %s', (_case, page, reason) => {
    expect(paginateHeldText(held, page)).toEqual({ ok: false, reason })
  })
})
