/*
 * Checks the runs that `diffTokenRuns` finds, first on small texts with known results and then on
 * random token lists. `cut` turns a text into tokens and `changes` prints the runs in a readable
 * form, so a table row can state its result as strings. The random test skips both helpers and
 * walks the raw runs along the two lists.
 */
import * as fc from 'fast-check'
import { describe, expect, test, vi } from 'vitest'
import { diffTokenRuns, type TokenRunOptions } from './tokenRuns'

const LINED: TokenRunOptions = { lineBreak: (token) => token === '\n', patience: true }
/**
 * No character is dropped: a line break, a word or any other single character becomes a token, so
 * joining tokens gives the text back. An empty text matches nothing, hence the empty list.
 */
const cut = (text: string) => text.match(/\n|\w+|[^\w\n]/g) ?? []

/** Each run as "old words > new words", the old ones with their index. */
function changes(oldText: string, newText: string, options: TokenRunOptions = LINED): string[] {
  const a = cut(oldText)
  const b = cut(newText)
  return diffTokenRuns(a, b, options).map(
    ({ aFrom, aTo, bFrom, bTo }) =>
      `${aFrom} ${a.slice(aFrom, aTo).join('')}>${b.slice(bFrom, bTo).join('')}`,
  )
}

describe('diffTokenRuns', () => {
  // The number in a result is an old token index. In the tick case the second old line is `-`,
  // `[`, `]`, `b` at 5 to 8, so the `x` goes in before token 7.
  test.each<[string, string, string, TokenRunOptions, string[]]>([
    ['without lines, a plain diff', 'a\nb', 'a\nc', {}, ['2 b>c']],
    ['a word in a line', 'buy milk\ntea', 'buy cream\ntea', LINED, ['2 milk>cream']],
    [
      'the line that shares more words stays in place',
      'call Ann today\nbuy milk',
      'sweep\nbuy oat milk\ncall Ann',
      LINED,
      ['0 >sweep\nbuy oat milk\n', '3  today\nbuy milk>'],
    ],
    [
      'a tick under an equal key',
      '-[]a\n-[]b',
      '-[]a\n-[x]b',
      { ...LINED, lineKey: (body) => body.replace('[x]', '[]') },
      ['7 >x'],
    ],
    ['blank lines are part of the line before', 'a\nb', 'a\n\n\nb', LINED, ['2 >\n\n']],
  ])('%s', (_name, oldText, newText, options, expected) => {
    expect(changes(oldText, newText, options)).toEqual(expected)
  })

  test('a tie pairs the later line, or the earlier one when lines may be skipped', () => {
    const [oldText, newText] = ['say tea now', 'one tea\ntwo tea']
    expect(changes(oldText, newText, { ...LINED, ties: 'pair' })[0]).toBe('0 >one tea\n')
    // The old text has five tokens, so index 5 is its end: the second line is added after
    // everything else.
    expect(changes(oldText, newText, { ...LINED, ties: 'skip' }).at(-1)).toBe('5 >two tea')
  })

  test('tells when lines are too many to pair', () => {
    const onLineFallback = vi.fn()
    // Three different lines repeat ten times and the two texts share none, so no line can serve as
    // an anchor. That leaves 900 possible pairs for 100 steps.
    const lines = (word: string) => Array.from({ length: 30 }, (_, i) => `${word} ${i % 3}`)
    const [oldText, newText] = [lines('a').join('\n'), lines('b').join('\n')]
    changes(oldText, newText, { ...LINED, budget: 100, onLineFallback })
    expect(onLineFallback).toHaveBeenCalled()
  })

  test('keeps everything outside its runs, and no touching runs of one kind', () => {
    // The line break is listed twice to make it twice as likely. The empty token gets weight 0
    // from `key.length`.
    const token = fc.constantFrom('a', 'b', 'x', '[', ']', '\n', '\n', ' ', '')
    const tokens = fc.array(token, { maxLength: 30 })
    return fc.assert(
      fc.property(tokens, tokens, fc.nat(500), fc.boolean(), (a, b, budget, patience) => {
        const weight = (key: string) => key.length
        const runs = diffTokenRuns(a, b, { ...LINED, budget, patience, weight })
        let oldAt = 0
        let newAt = 0
        let before = ''
        for (const { aFrom, aTo, bFrom, bTo } of runs) {
          // Tokens between two runs must be the same on both sides, or a change went unreported.
          expect(a.slice(oldAt, aFrom)).toEqual(b.slice(newAt, bFrom))
          const kind = aFrom === aTo ? 'insertion' : bFrom === bTo ? 'deletion' : 'replacement'
          const touches = oldAt === aFrom && newAt === bFrom
          // Replacements may touch, because only pure insertions and pure deletions are joined.
          if (touches && kind !== 'replacement') expect(kind).not.toBe(before)
          oldAt = aTo
          newAt = bTo
          before = kind
        }
        expect(a.slice(oldAt)).toEqual(b.slice(newAt))
      }),
      { seed: 3, numRuns: 1000 },
    )
  })
})
