import { expect, test } from 'vitest'
import { canonicalizeHeldParts } from './heldParts'
import { canonicalizeHeldStructured, stableHeldSerialize } from './heldStructured'

const plain = (text: string, path: string) => ({ text, representation: 'plain', path: [path] })

test('joins parts with a line feed, and records the range of each part', () => {
  const note = { text: '[**a**](b)', representation: 'markdown', path: ['note'] }
  const speaker = { kind: 'speaker', name: 'Ann', range: { start: 0, end: 1 } }
  const held = canonicalizeHeldParts([plain('c', 'title'), { ...note, annotations: [speaker] }], {
    revision: 7,
  })
  expect(held.text).toBe('c\na')
  expect(held.blocks.map(({ id, kind }) => [id, kind])).toEqual([
    ['7:canonical:0:1', 'paragraph'],
    ['7:canonical:1:2', 'separator'],
    ['7:canonical:2:3', 'paragraph'],
  ])
  const range = { start: 2, end: 3 }
  expect(held.blocks[2]?.annotations).toEqual([
    { kind: 'link', target: 'b', range },
    { kind: 'part', range, path: ['note'] },
    { ...speaker, range },
  ])
  expect(held.maps.find((map) => map.kind === 'structural')).toEqual({
    kind: 'structural',
    range: { start: 1, end: 2 },
    stored: null,
  })
  expect(held.maps.find((map) => map.range.start === 2 && map.kind === 'text')).toEqual({
    kind: 'text',
    range,
    stored: { start: 3, end: 4 },
    path: ['note'],
  })
})

test('a carriage return at the end of a part and the line feed after it form one separator', () => {
  const held = canonicalizeHeldParts([plain('a\r', 'one'), plain('b', 'two')], {
    revision: 7,
    view: 'stored',
  })
  const range = { start: 1, end: 3 }
  expect(held.blocks.map(({ kind, text }) => [kind, text])).toEqual([
    ['paragraph', 'a'],
    ['separator', '\r\n'],
    ['paragraph', 'b'],
  ])
  expect(held.maps).toMatchObject([
    { range: { start: 0, end: 1 } },
    { range, contribution: '\r', path: ['one'] },
    { range, contribution: '\n', stored: null },
    { range: { start: 3, end: 4 } },
  ])
  expect(held.blocks[1]?.annotations).toMatchObject([
    { kind: 'part', range, metadata: { contribution: '\r' } },
  ])
})

test('a text without parts has one empty block', () => {
  const held = canonicalizeHeldParts([], { revision: 7 })
  expect(held.blocks).toEqual([{ id: '7:canonical:0:0', start: 0, end: 0, text: '', kind: 'part' }])
})

test('serializes a value in the same way whatever the order of its fields', () => {
  const value = { 9: [true, null, -0, 1e21], 10: { b: 'a"\n\ud83d', a: 1.5 } }
  expect(stableHeldSerialize(value)).toBe(
    '{"10":{"a":1.5,"b":"a\\"\\n\\ud83d"},"9":[true,null,0,1e+21]}',
  )
  expect(() => stableHeldSerialize([{ a: Number.NaN }])).toThrow(
    'Held structured numbers must be finite',
  )
})

test('turns a structured value into a text with one part for each simple value', () => {
  const held = canonicalizeHeldStructured({ tags: ['x', 2], name: 'Ann' }, { revision: 7 })
  expect(held.text).toBe('Ann\nx\n2')
  // There is one map for each character.
  expect(held.maps.filter(({ path }) => path).map(({ path }) => path?.join('.'))).toEqual([
    'name',
    'name',
    'name',
    'tags.0',
    'tags.1',
  ])
})
