import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { planMerge, planWithoutBase, precomputeMerge } from './merge'
import { applyTextEdits } from './textEdits'

const NOTICES = { both: 'BOTH', other: 'OTHER' }
const merge = (base: string, current: string, wanted: string) =>
  planMerge(base, current, wanted, undefined, NOTICES)

describe('planMerge', () => {
  test.each([
    ['only the other side changed', 'a', 'b', 'a', 'b'],
    ['only this side changed', 'a', 'a', 'b', 'b'],
    ['both made the same change', 'a', 'b', 'b', 'b'],
    [
      'changes in different lines',
      '- milk\n- tea',
      '- milk 2L\n- tea',
      '- milk\n- green tea',
      '- milk 2L\n- green tea',
    ],
    [
      'the same line added',
      'a one\nb two',
      'a one\nnew\nb two',
      'a one\nnew\nb 2',
      'a one\nnew\nb 2',
    ],
    ['different lines added at one place', 'a', 'a\nc', 'a\nb', 'a\nb\nc'],
    ['both typed into an empty note', '', 'two', 'one', 'one\ntwo'],
    [
      'both typed on an empty line',
      'a\r\n\r\nb',
      'a\r\ntwo\r\nb',
      'a\r\none\r\nb',
      'a\r\none\r\ntwo\r\nb',
    ],
    ['ticked here, reworded there', '- [ ] milk', '- [x] milk', '- [ ] oat milk', '- [x] oat milk'],
    ['overlapping deletions', 'a b c d e', 'a d e', 'a b e', 'a e'],
    ['a lone surrogate', 'a', 'a', 'a\ud83d', 'a\ufffd'],
    ['bold here, reworded there', 'cat sat', '**cat** sat', 'cats sat', '**cats** sat'],
    [
      'an item added above one that grew',
      '1. milk\n2. tea',
      '1. rye\n2. milk\n3. tea',
      '1. milk\n2. green tea',
      '1. rye\n2. milk\n3. green tea',
    ],
    [
      'a numbered item added here, another removed there',
      '1. milk\n2. tea\n3. eggs',
      '1. rye\n2. milk\n3. tea\n4. eggs',
      '1. milk\n2. eggs',
      '1. rye\n2. milk\n4. eggs',
    ],
    [
      'a moved line keeps what was typed elsewhere',
      'one\ntwo\nthree',
      'two\nthree\none',
      'one\ntwo\nthree 3',
      'two\nthree 3\none',
    ],
  ])('%s', (_name, base, current, wanted, result) => {
    const merged = merge(base, current, wanted)
    expect(merged).toMatchObject({ result, keptBoth: 0, keptOther: 0, ambiguous: false })
    expect(applyTextEdits(current, merged.edits)).toBe(result)
    expect(merged.othersChanged).toBe(current !== base)
  })

  test.each([
    [
      'one word changed to two',
      'call at 3',
      'call at 4',
      'call at 5',
      'call at 4\n\n> BOTH\n\ncall at 5',
    ],
    ['neighbouring words changed', 'at 3 pm', 'at 4 pm', 'at 3 am', 'at 4 pm\n\n> BOTH\n\nat 3 am'],
    ['a time changed twice', 'at 10:30', 'at 11:30', 'at 10:45', 'at 11:30\n\n> BOTH\n\nat 10:45'],
    [
      'a ticked item replaced by another',
      '- [ ] milk',
      '- [x] milk',
      '- [ ] eggs',
      '- [x] milk\n\n> BOTH\n\n- [ ] eggs',
    ],
    [
      'words and new lines typed at one place',
      'milk',
      'milk 2L\ntea',
      'milk cold\nrye',
      'milk 2L\ntea\n\n> BOTH\n\nmilk cold\nrye',
    ],
    ['words typed into a deleted line', 'a\nmilk', 'a', 'a\nmilk 2L', 'a\n\n> BOTH\n\nmilk 2L'],
    ['a deleted line that had grown', 'a\nmilk\n', 'a\nmilk 2L\n', 'a\n', 'a\nmilk 2L\n\n> OTHER'],
    [
      'a line moved to two places',
      'a 1\nb 2\nc 3\nd 4\ne 5',
      'b 2\nc 3\na 1\nd 4\ne 5',
      'b 2\nc 3\nd 4\ne 5\na 1',
      null,
    ],
  ])('keeps both: %s', (_name, base, current, wanted, result) => {
    const merged = merge(base, current, wanted)
    expect(merged.keptBoth + merged.keptOther).toBeGreaterThan(0)
    if (result === null) expect(merged.result.startsWith(current)).toBe(true)
    else expect(merged.result).toBe(result)
  })

  test.each([
    ['ticked', '- [x] buy milk'],
    ['reworded', '- [ ] buy milk and bread'],
  ])('an item moved and %s stays at its old place when the new one is gone', (_how, moved) => {
    const base = '- [ ] buy milk\n- [ ] call Ann\n- [ ] water plants\n- [ ] sweep\n- [ ] rest'
    const current = '- [ ] buy milk\n- [ ] call Ann\n- [ ] rest'
    const wanted = `- [ ] call Ann\n- [ ] water plants\n${moved}\n- [ ] sweep\n- [ ] rest`
    expect(merge(base, current, wanted).result).toBe(`${current}\n\n> BOTH\n\n${moved}\n\n> OTHER`)
  })

  test('keeps the whole wanted text when its changes can be read in two ways', () => {
    const merged = merge('- [ ] a', '- [x] a 1', '- [ ] b\n- [ ] c')
    expect(merged).toMatchObject({
      result: '- [x] a 1\n\n> BOTH\n\n- [ ] b\n- [ ] c',
      keptBoth: 1,
      ambiguous: true,
    })
  })

  test('takes edits worked out ahead, but only for the same texts', () => {
    const ready = { ...precomputeMerge('a', 'b'), theirs: [{ from: 0, to: 1, insert: 'b' }] }
    expect(planMerge('a', 'a', 'b', ready).edits).toBe(ready.theirs)
    expect(planMerge('a', 'a', 'c', ready).result).toBe('c')
  })
})

describe('random merges', () => {
  const texts = ['- [ ] buy milk', '- [x] call Ann', '## At home', 'we ate at the old harbour']
  const note = fc.shuffledSubarray([...texts, ...texts.map((line) => `${line} too`), '', 'milk'])
  const step = fc.record({
    kind: fc.constantFrom('add', 'remove', 'move', 'tick', 'type', 'reword', 'cut'),
    line: fc.nat(20),
    place: fc.nat(6),
    word: fc.constantFrom('milk', 'tea', 'call', 'the', '3', 'pm', null, null, null),
  })
  type Step = { kind: string; line: number; place: number; word: string | null }
  const steps = fc.array(step, { minLength: 1, maxLength: 5 })

  /** Most typed words are new ones, so that each can be looked for in the result. */
  function changed(note: string[], steps: Step[], side: string): string {
    const lines = [...note]
    for (const [index, { kind, line, place, word }] of steps.entries()) {
      const typed = word ?? `${side}${index}`
      const at = line % Math.max(1, lines.length)
      const [old = ''] = lines.splice(at, 1)
      const words = old.split(' ')
      if (kind === 'type') words.splice(place, 0, typed)
      if (kind === 'reword') words.splice(place, 1, typed)
      if (kind === 'cut') words.splice(place, 1)
      const now = kind === 'tick' ? old.replace('[ ]', '[x]') : words.join(' ')
      if (kind !== 'remove') lines.splice(kind === 'move' ? place : at, 0, now)
      if (kind === 'add') lines.splice(at, 0, `- [ ] ${typed}`)
    }
    return lines.join('\n')
  }

  test('lose no word and end alike in both orders', () =>
    fc.assert(
      fc.property(note, steps, steps, (lines, ours, theirs) => {
        const from = lines.join('\n')
        const current = changed(lines, ours, 'our')
        const wanted = changed(lines, theirs, 'their')
        const merged = merge(from, current, wanted)
        const reversed = merge(from, wanted, current)

        expect(applyTextEdits(current, merged.edits)).toBe(merged.result)
        const found = new Set(wordsOf(merged.result))
        const typed = [...wordsOf(current), ...wordsOf(wanted)].filter((w) =>
          /^(our|their)\d/.test(w),
        )
        expect(typed.filter((w) => !found.has(w))).toEqual([])

        const keptByAll = wordsOf(from).filter(
          (w, _, all) =>
            all.indexOf(w) === all.lastIndexOf(w) &&
            wordsOf(current).includes(w) &&
            wordsOf(wanted).includes(w),
        )
        expect(keptByAll.filter((w) => !found.has(w))).toEqual([])

        const isClean = [merged, reversed].every((side) => side.keptBoth + side.keptOther === 0)
        if (isClean) expect(reversed.result).toBe(merged.result)
      }),
      { seed: 5, numRuns: 700 },
    ))
})

test('ticks and typed words stay with their item while like items move', () => {
  const names = ['milk', 'tea', 'rye', 'eggs', 'salt', 'jam']
  type Item = { name: string; box: string; typed: string }
  const kind = fc.constantFrom('tick', 'type', 'move', 'move')
  const steps = fc.array(fc.tuple(kind, fc.nat(5), fc.nat(5)), { minLength: 1, maxLength: 3 })
  const changed = (side: string, made: [string, number, number][]) => {
    const items: Item[] = names.map((name) => ({ name, box: ' ', typed: '' }))
    for (const [how, from, to] of made) {
      const [item] = items.splice(from, 1)
      if (!item) continue
      if (how === 'tick') item.box = 'x'
      if (how === 'type') item.typed = side
      items.splice(how === 'move' ? to : from, 0, item)
    }
    return items
  }
  const print = (items: Item[]) =>
    items.map(({ name, box, typed }) => `- [${box}] buy ${name} at home ${typed}`).join('\n')

  return fc.assert(
    fc.property(steps, steps, (ourSteps, theirSteps) => {
      const ours = changed('ours', ourSteps)
      const theirs = changed('theirs', theirSteps)
      const merged = merge(print(changed('', [])), print(ours), print(theirs))
      if (merged.keptBoth + merged.keptOther > 0) return
      for (const { name, box, typed } of [...ours, ...theirs]) {
        const [line, ...others] = merged.result.split('\n').filter((text) => text.includes(name))
        expect(others).toEqual([])
        expect(line).toContain(typed)
        if (box === 'x') expect(line).toContain('[x]')
      }
    }),
    { seed: 8, numRuns: 700 },
  )
})

test('a long checklist that clashes everywhere merges in time', () => {
  const lines = Array.from({ length: 3000 }, (_, i) => `- [ ] item ${i} for day ${i % 7}`)
  const ours = lines.map((line, i) => (i % 3 === 0 ? `${line} ours` : line))
  const theirs = lines.map((line) => line.replace('item', 'thing')).reverse()
  const merged = merge(lines.join('\n'), ours.join('\n'), theirs.join('\n'))
  expect(merged.keptBoth).toBeGreaterThan(0)
  expect(merged.result.startsWith(ours.join('\n'))).toBe(true)
})

test('a long text that both sides replaced merges in time', () => {
  const lines = Array.from({ length: 60_000 }, (_, i) => `word${i} and word${i * 7}`)
  const merged = merge(lines.join('\n'), 'ours', 'theirs')
  expect(wordsOf(merged.result)).toEqual(expect.arrayContaining(['ours', 'theirs']))
})

test('planWithoutBase removes only what no device wrote', () => {
  const current = 'typed words and more'
  const merged = planWithoutBase(current, 'typed', [[0, 11]])
  expect(merged).toMatchObject({ result: 'typed words', heldBack: 6, keptBoth: 0 })
  expect(planWithoutBase(current, current, []).edits).toEqual([])
})

function wordsOf(text: string): string[] {
  return text.match(/\w+/g) ?? []
}
