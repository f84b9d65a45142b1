import { expect, test } from 'vitest'
import { previewLines } from './previewLines'

test('returns each line with its checkbox, bullet or number', () => {
  const note = `## Market
Before *noon*

- [x] Leeks
- [ ] Lemons, **4**
  - the small ones
1. Pay
1. Go home

* * *
24. June: party
26. June: tidy up

> by bus
> or tram

[Ann]: hello
[map]: https://a.example

>5 kg costs more

---
| | who | what |
|---|---|---|
| 1 | Ann | |`
  expect(previewLines(note)).toEqual([
    { kind: 'heading', text: 'Market' },
    { kind: 'words', text: 'Before noon' },
    { kind: 'task', text: 'Leeks', isDone: true, depth: 0 },
    { kind: 'task', text: 'Lemons, 4', isDone: false, depth: 0 },
    { kind: 'item', text: 'the small ones', number: null, depth: 1 },
    { kind: 'item', text: 'Pay', number: 1, depth: 0 },
    { kind: 'item', text: 'Go home', number: 2, depth: 0 },
    { kind: 'words', text: '24. June: party' },
    { kind: 'words', text: '26. June: tidy up' },
    { kind: 'words', text: 'by bus' },
    { kind: 'words', text: 'or tram' },
    { kind: 'words', text: '[Ann]: hello' },
    { kind: 'words', text: '[map]: https://a.example' },
    { kind: 'words', text: '>5 kg costs more' },
    { kind: 'words', text: 'who · what' },
    { kind: 'words', text: '1 · Ann' },
  ])
})

test('keeps the checkboxes of a list with text or a table directly below it', () => {
  const table = '| a | b |\n| --- | --- |'
  expect(
    previewLines(`Shop\n- [ ] milk\n- [x] **eggs**\nfor Saturday\n- [ ] tea\n${table}`),
  ).toEqual([
    { kind: 'words', text: 'Shop' },
    { kind: 'task', text: 'milk', isDone: false, depth: 0 },
    { kind: 'task', text: 'eggs', isDone: true, depth: 0 },
    { kind: 'words', text: 'for Saturday' },
    { kind: 'task', text: 'tea', isDone: false, depth: 0 },
    { kind: 'words', text: 'a · b' },
  ])
})

test('reads the number of a single item as part of its text, unless the item contains a list', () => {
  expect(previewLines('1. May: party\n\nPack\n1. Tent\n   1. Pegs\n   2. Poles')).toEqual([
    { kind: 'words', text: '1. May: party' },
    { kind: 'words', text: 'Pack' },
    { kind: 'item', text: 'Tent', number: 1, depth: 0 },
    { kind: 'item', text: 'Pegs', number: 1, depth: 1 },
    { kind: 'item', text: 'Poles', number: 2, depth: 1 },
  ])
})

test('reads only the beginning of a long note, up to the end of a line', () => {
  const lines = previewLines(`${'word '.repeat(300)}end\n${'next\n'.repeat(10_000)}`)
  expect(lines).toHaveLength(1)
  expect(lines[0]?.text).toMatch(/ end$/)
  const [transcript] = previewLines('word '.repeat(20_000))
  expect(transcript?.text.length).toBeLessThan(20_000)
  const image = `![Plan](data:image/png;base64,${'A'.repeat(20_000)})`
  expect(previewLines(image)).toEqual([{ kind: 'words', text: 'Plan' }])
  const table = `| ${'word '.repeat(200)}| b |\n| --- | --- |\n| c | d |`
  expect(previewLines(table).map(({ text }) => text)).toEqual([
    expect.stringMatching(/^word.* · b$/),
  ])
})
