import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { planMerge } from './merge'
import { applyTextEdits } from './textEdits'
import { NOTICES } from './three-way/notices'

type Case = [name: string, base: string, current: string, wanted: string, result: string]

function expectMerged([, base, current, wanted, result]: Case) {
  const merged = planMerge(base, current, wanted)
  expect(merged).toMatchObject({ result, keptBoth: 0, keptOther: 0 })
  expect(applyTextEdits(current, merged.edits)).toBe(result)
  expect(planMerge(base, wanted, current).result).toBe(result)
}

describe('planMerge', () => {
  test.each<Case>([
    ['a change on one side only', 'a', 'b', 'a', 'b'],
    ['the same change on both sides', 'a', 'b', 'b', 'b'],
    [
      'the same line added on both sides',
      'a one\nb two',
      'a one\nnew\nb two',
      'a one\nnew\nb 2',
      'a one\nnew\nb 2',
    ],
    ['different lines added in one place', 'a', 'a\nc', 'a\nb', 'a\nb\nc'],
    ['texts typed into an empty note', '', 'two', 'one', 'one\ntwo'],
    [
      'texts typed into an empty line',
      'a\r\n\r\nb',
      'a\r\ntwo\r\nb',
      'a\r\none\r\nb',
      'a\r\none\r\ntwo\r\nb',
    ],
    [
      'texts typed into an empty item',
      '1. a\n2. ',
      '1. a\n2. tea',
      '1. a\n2. jam',
      '1. a\n2. jam\n3. tea',
    ],
    ['a deleted last line with a line added above it', 'a\nb', 'a', 'a\nnew\nb', 'a\nnew'],
    ['a line deleted on both sides', 'a\nb\nc', 'a\nc', 'a\nc d', 'a\nc d'],
    [
      'an item deleted on one side and ticked on the other',
      '- [ ] a\n- [ ] b',
      '- [ ] b',
      '- [x] a\n- [ ] b',
      '- [ ] b',
    ],
    ['a line deleted on one side and moved on the other', 'a\nb\nc', 'a\nc', 'b\na\nc', 'a\nc'],
    [
      'a line moved on one side and reworded on the other',
      'one\ntwo\nthree',
      'two\nthree\none',
      'one 1\ntwo\nthree',
      'two\nthree\none 1',
    ],
    [
      'a line that each side moved to a different place',
      'a\nb\nc\nd\ne',
      'b\nc\na\nd\ne',
      'b\nc\nd\ne\na',
      'b\nc\na\nd\ne',
    ],
    [
      'numbered items added and removed',
      '1. milk\n2. tea\n3. eggs',
      '1. rye\n2. milk\n3. tea\n4. eggs',
      '1. milk\n2. eggs',
      '1. rye\n2. milk\n3. eggs',
    ],
    [
      'an item deleted above one that the other side reworded',
      '1. Soup\n2. Fish\n3. Cake',
      '2. Fish\n3. Cake',
      '1. Soup\n2. Fresh fish\n3. Cake',
      '1. Fresh fish\n2. Cake',
    ],
    [
      'an item deleted from the top of a longer list',
      '1. a\n2. b\n3. c\n4. d\n5. e\n\nend',
      '2. b\n3. c\n4. d\n5. e\n\nend',
      '1. a\n2. b too\n3. c\n4. d\n5. e\n\nend',
      '1. b too\n2. c\n3. d\n4. e\n\nend',
    ],
    [
      'dates that look like list numbers',
      '24. Dezember Oma\n25. Dezember Opa',
      '25. Dezember Opa',
      '24. Dezember Oma\n25. Dezember Kirche\n25. Dezember Opa',
      '25. Dezember Kirche\n25. Dezember Opa',
    ],
    [
      'dates added on both sides',
      '1. May Rome',
      '1. May Rome\n12. May Bern',
      '1. May Rome\n12. May Graz',
      '1. May Rome\n12. May Bern\n12. May Graz',
    ],
    [
      'a date and an item added to a numbered list',
      '1. Soup\n2. Fish',
      '1. Soup\n2. Fish\n24. Dezember',
      '1. Soup\n2. Fish\n3. Cake',
      '1. Soup\n2. Fish\n24. Dezember\n3. Cake',
    ],
    [
      'a paragraph and an item after a list',
      '- a\n- b',
      '- a\n- b\n\nwords',
      '- a\n- b\n- c',
      '- a\n- b\n- c\n\nwords',
    ],
    [
      'a new item and a new section',
      '# Shop\n- milk',
      '# Shop\n- milk\n- tea',
      '# Shop\n- milk\n\n# Trip\n- bag',
      '# Shop\n- milk\n- tea\n\n# Trip\n- bag',
    ],
    [
      'new sections that have an item in common',
      'Trip',
      'Trip\n\n# Monday\n- swim\n- eat',
      'Trip\n\n# Sunday\n- eat\n- sleep',
      'Trip\n\n# Monday\n- swim\n- eat\n\n# Sunday\n- eat\n- sleep',
    ],
    [
      'a section moved on one side, with an item added to it on the other',
      '# Monday\n- swim\n\n# Sunday\n- sleep\n- eat',
      '# Sunday\n- sleep\n- eat\n\n# Monday\n- swim',
      '# Monday\n- swim\n- read\n\n# Sunday\n- sleep\n- eat',
      '# Sunday\n- sleep\n- eat\n\n# Monday\n- swim\n- read',
    ],
    [
      'two lines that were each moved below the other',
      'milk\n# tea\neggs',
      'milk\neggs\n# tea',
      '# tea\neggs\nmilk',
      'eggs\n# tea\nmilk',
    ],
    [
      'new code blocks',
      'Code',
      'Code\n\n```\na\n\n# b\n```',
      'Code\n\n```\nc\n```',
      'Code\n\n```\na\n\n# b\n```\n\n```\nc\n```',
    ],
    [
      'a line replaced with a table, and the line below it changed',
      'a\nmilk\nb',
      'a\n| c | d |\n| - | - |\n| e | f |\nb',
      'a\nmilk\nb 2',
      'a\n| c | d |\n| - | - |\n| e | f |\nb 2',
    ],
    [
      'a photo added between two steps',
      '1. Mix\n2. Bake',
      '1. Mix\n\n![](a)\n\n2. Bake',
      '1. Mix well\n2. Bake',
      '1. Mix well\n\n![](a)\n\n2. Bake',
    ],
  ])('merges %s', (...lines) => expectMerged(lines))

  test.each<Case>([
    [
      'an item ticked by one side and reworded by the other',
      '- [ ] milk',
      '- [x] milk',
      '- [ ] oat milk',
      '- [x] oat milk',
    ],
    [
      'an item unticked by one side and reworded by the other',
      '- [x] milk',
      '- [ ] milk',
      '- [x] oat milk',
      '- [ ] oat milk',
    ],
    ['overlapping deletions', 'a b c d e', 'a d e', 'a b e', 'a e'],
    ['a split line', 'we met at sea', 'we met\nat sea', 'we met at the sea', 'we met\nat the sea'],
    [
      'a line split into paragraphs',
      'we met at sea',
      'we met\n\nat sea',
      'we two met at sea',
      'we two met\n\nat sea',
    ],
    [
      'a split item',
      '- [ ] buy milk, call Ann',
      '- [ ] buy milk,\n- [ ] call Ann',
      '- [x] buy milk, call Bob',
      '- [x] buy milk,\n- [ ] call Bob',
    ],
    ['joined lines', 'we met\nat sea', 'we met at sea', 'we met\nat the sea', 'we met at the sea'],
    [
      'lines joined on both sides',
      'we met\nat sea\nlate',
      'we met at sea\nlate',
      'we met at sea\nearly',
      'we met at sea\nearly',
    ],
    [
      'a longer and a shorter addition',
      'Call Ann',
      'Call Ann today',
      'Call Ann today at 5',
      'Call Ann today at 5',
    ],
    ['a space at the end of a line', 'Food:', 'Food:&#32;', 'Food: rye', 'Food: rye&#32;'],
  ])('merges %s', (...words) => expectMerged(words))

  test.each<Case>([
    [
      'formatting on a replaced word',
      'buy milk now',
      'buy rye now',
      'buy **milk** now',
      'buy **rye** now',
    ],
    [
      'formatting around a replaced word',
      'buy milk today now',
      'buy rye today now',
      'buy **milk today** now',
      'buy **rye today** now',
    ],
    [
      'formatting around a deleted word',
      'buy fresh milk now',
      'buy milk now',
      'buy **fresh milk** now',
      'buy **milk** now',
    ],
    [
      'two formats on one word',
      'buy milk now',
      'buy ==milk== now',
      'buy **milk** now',
      'buy **==milk==** now',
    ],
    [
      'code with other formatting',
      'buy milk now',
      'buy `milk` now',
      'buy ~~milk~~ now',
      'buy ~~`milk`~~ now',
    ],
    [
      'a link beside changed words',
      'buy milk now',
      'buy [milk](http://a.b) now',
      'buy fresh milk',
      'buy fresh [milk](http://a.b)',
    ],
  ])('merges %s', (...formats) => expectMerged(formats))

  test.each([
    ['a word that each side changed differently', 'call at 3', 'call at 4', 'call at 5'],
    ['a date that looks like a list number', '12. June', '13. June', '14. June'],
    ['neighbouring words', 'at 3 pm', 'at 4 pm', 'at 3 am'],
    ['a time', 'at 10:30', 'at 11:30', 'at 10:45'],
    ['a phone number', 'Ann 030 1234 5678', 'Ann 030 1234 9999', 'Ann 040 1234 5678'],
    ['a Thai text', 'ฉันชอบกินข้าว', 'ฉันชอบกินปลา', 'เขาชอบกินข้าว'],
    ['a Khmer text', 'ខ្ញុំចង់ទិញបាយ', 'ខ្ញុំចង់ទិញត្រី', 'គាត់ចង់ទិញបាយ'],
    ['a Burmese text', 'ကျွန်တော်ထမင်းစားတယ်', 'ကျွန်တော်ငါးစားတယ်', 'သူထမင်းစားတယ်'],
    ['a word in katakana', 'コーヒー', 'コーラ', 'ココア'],
    [
      'words with crossing formats',
      'buy milk today now',
      'buy **milk today** now',
      'buy milk ==today now==',
    ],
    [
      'a word that one side formatted and the other made part of some code',
      'buy milk now',
      'buy `milk now`',
      'buy ~~milk~~ now',
    ],
    [
      'a link inside another link',
      'buy milk now',
      '[buy milk](http://a.b) now',
      'buy [milk](http://a.b) now',
    ],
    ['overlapping highlights', 'buy milk now', '==buy milk== now', 'buy ==milk now=='],
    [
      'an item that one side ticked and the other replaced',
      '- [ ] milk',
      '- [x] milk',
      '- [ ] eggs',
    ],
    [
      'an item that one side unticked and the other replaced',
      '- [x] milk',
      '- [ ] milk',
      '- [x] eggs',
    ],
    [
      'a line that one side deleted and the other added to',
      'a\nmilk',
      'a',
      'a\nmilk 2L',
      'milk 2L',
    ],
    [
      'an item that one side deleted and the other unticked',
      'a\n- [x] milk',
      'a',
      'a\n- [ ] milk',
      '- [ ] milk',
    ],
    [
      'an item that one side changed and the other replaced with two',
      '- [ ] a',
      '- [x] a 1',
      '- [ ] b\n- [ ] c',
    ],
  ])(
    'keeps the current text, and adds the other version of %s below a notice',
    (_name, base, current, wanted, beside = wanted) => {
      expect(planMerge(base, current, wanted).result).toBe(
        `${current}\n\n> ${NOTICES.both}\n\n${beside}`,
      )
    },
  )

  test.each([
    ['reworded', 'a\nmilk\n', 'a\nmilk 2L\n'],
    ['unticked', 'a\n- [x] milk\n', 'a\n- [ ] milk\n'],
  ])(
    'keeps a line that one side %s and the other deleted, and adds a notice',
    (_how, base, current) => {
      expect(planMerge(base, current, 'a\n').result).toBe(`${current}\n> ${NOTICES.other}`)
    },
  )

  test('adds each notice only once, and removes it when nothing is below it', () => {
    const first = planMerge('a 1\nb 1\nc', 'a 2\nb 1\nc', 'a 3\nb 1\nc').result
    expect(first).toBe(`a 2\nb 1\nc\n\n> ${NOTICES.both}\n\na 3`)
    const second = planMerge('a 3\nb 1\nc', first.replace('b 1', 'b 2'), 'a 3\nb 3\nc').result
    expect(second).toBe(`a 2\nb 2\nc\n\n> ${NOTICES.both}\n\nb 3\n\na 3`)
    const deleted = planMerge('a 3\nb 3\nc', second, 'c').result
    expect(deleted).toBe('a 2\nb 2\nc')
  })

  test('replaces an unpaired surrogate', () => {
    expect(planMerge('a', 'a', 'a\ud83d').result).toBe('a\ufffd')
  })
})

describe('random merges', () => {
  const texts = ['- [ ] buy milk', '- [x] call Ann', '## At home', 'we ate at the old harbour']
  const note = fc.shuffledSubarray([...texts, ...texts.map((line) => `${line} too`), '', 'milk'])
  const step = fc.record({
    kind: fc.constantFrom('add', 'remove', 'move', 'tick', 'type', 'reword', 'cut'),
    line: fc.nat(20),
    position: fc.nat(6),
    word: fc.constantFrom('milk', 'tea', 'call', 'the', '3', 'pm', null, null, null),
  })
  type Step = { kind: string; line: number; position: number; word: string | null }
  const steps = fc.array(step, { minLength: 1, maxLength: 5 })

  /** Types common words, or unique ones such as "our0", which the test can find in the result. */
  function changed(note: string[], steps: Step[], side: string): string {
    const lines = [...note]
    for (const [index, { kind, line, position, word }] of steps.entries()) {
      const typed = word ?? `${side}${index}`
      const at = line % Math.max(1, lines.length)
      const [old = ''] = lines.splice(at, 1)
      const words = old.split(' ')
      if (kind === 'type') words.splice(position, 0, typed)
      if (kind === 'reword') words.splice(position, 1, typed)
      if (kind === 'cut') words.splice(position, 1)
      const edited = kind === 'tick' ? old.replace('[ ]', '[x]') : words.join(' ')
      if (kind !== 'remove') lines.splice(kind === 'move' ? position : at, 0, edited)
      if (kind === 'add') lines.splice(at, 0, `- [ ] ${typed}`)
    }
    return lines.join('\n')
  }

  test('lose no words, and give the same result in both orders if nothing conflicts', () =>
    fc.assert(
      fc.property(note, steps, steps, (lines, ours, theirs) => {
        const from = lines.join('\n')
        const current = changed(lines, ours, 'our')
        const wanted = changed(lines, theirs, 'their')
        const merged = planMerge(from, current, wanted)
        const reversed = planMerge(from, wanted, current)

        expect(applyTextEdits(current, merged.edits)).toBe(merged.result)
        const resultWords = new Set(wordsOf(merged.result))
        const typed = [...wordsOf(current), ...wordsOf(wanted)].filter((w) =>
          /^(our|their)\d/.test(w),
        )
        expect(typed.filter((w) => !resultWords.has(w))).toEqual([])

        const keptByAll = wordsOf(from).filter(
          (w, _, all) =>
            all.indexOf(w) === all.lastIndexOf(w) &&
            wordsOf(current).includes(w) &&
            wordsOf(wanted).includes(w),
        )
        expect(keptByAll.filter((w) => !resultWords.has(w))).toEqual([])

        const isClean = [merged, reversed].every((side) => side.keptBoth + side.keptOther === 0)
        if (isClean) expect(reversed.result).toBe(merged.result)
      }),
      { seed: 5, numRuns: 700 },
    ))
})

test('keeps ticks and typed words with their item while similar items move', () => {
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
      const merged = planMerge(print(changed('', [])), print(ours), print(theirs))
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

test('merges a checklist of 3000 items that one side reversed and both sides reworded', () => {
  const lines = Array.from({ length: 3000 }, (_, i) => `- [ ] item ${i + 10} for day ${i % 7}`)
  const ours = lines.map((line) => `${line} ours`)
  const theirs = lines.map((line) => line.replace('item', 'thing')).reverse()
  const both = ours.map((line) => line.replace('item', 'thing')).reverse()
  expect(planMerge(lines.join('\n'), ours.join('\n'), theirs.join('\n')).result).toBe(
    both.join('\n'),
  )
})

test('keeps both texts if comparing them takes too long', () => {
  const text = (word: string) => Array.from({ length: 400_000 }, () => word).join('\n')
  const [base = '', ours = '', theirs = ''] = ['word', 'ours', 'theirs'].map(text)
  const merged = planMerge(base, ours, theirs)
  expect(merged.result === `${ours}\n\n> ${NOTICES.both}\n\n${theirs}`).toBe(true)
  expect(merged.keptBoth).toBe(1)
})

function wordsOf(text: string): string[] {
  return text.match(/\w+/g) ?? []
}
