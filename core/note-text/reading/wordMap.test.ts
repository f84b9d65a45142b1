import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import type { Inline } from '../document'
import { typedLine } from '../testTexts'
import { inlinePlainText } from '../tidyInlines'
import { parseInlineText } from './inlineReader'
import { mapWords } from './wordMap'

const IN_CELL = { tableCell: true }

describe('maps each visible character to its source', () => {
  test.each([
    ['**ab**', ['a:a', 'b:b']],
    ['\\*a', ['*:\\*', 'a:a']],
    ['[a\\]](b)<ab:>', ['a:a', ']:\\]', 'a:a', 'b:b', ':::']],
    ['![a](b)', ['\ufffc:![a](b)']],
    ['`` `a ``', ['`:`', 'a:a']],
    ['++a=={green}b==++', ['a:a', 'b:b']],
    ['<em>a</em>&#32;', ['a:a', ' :&#32;']],
  ])('maps the characters of "%s"', (text, characters) => {
    expect(charactersOf(text)).toEqual(characters)
  })

  test('maps the characters of a table cell', () => {
    expect(charactersOf('a\\|`b\\|`<br>&#10;', IN_CELL)).toEqual([
      'a:a',
      '|:\\|',
      'b:b',
      '|:\\|',
      '\n:<br>',
      '\n:&#10;',
    ])
  })
})

test('the final offset is the end of the last character, before closing markers', () => {
  expect(mapWords('a **b**').from).toEqual([0, 1, 4, 5])
  expect(mapWords('').from).toEqual([0])
})

test.each([
  ['line', {}],
  ['table cell', IN_CELL],
])('any %s has the same text as its parsed nodes', (_place, options) => {
  const showsWords = fc.property(typedLine, (text) => {
    const { nodes, state } = parseInlineText(text, options)
    fc.pre(!state.unsupported)
    const { shown, from, to } = mapWords(text, options)
    expect(shown).toBe(inlinePlainText(withPictures(nodes)))
    const stretches = to.map((end, index) => text.slice(from[index], end))
    expect(stretches.every((stretch, index) => isSourceOf(stretch, shown.charAt(index)))).toBe(true)
  })
  return fc.assert(showsWords, { seed: 1, numRuns: 4000 })
})

function isSourceOf(stretch: string, character: string): boolean {
  return stretch === character || /^(?:\\.|&#\d+;|!\[.*\)|<br>)$/.test(stretch)
}

function charactersOf(text: string, options = {}): string[] {
  const { shown, from, to } = mapWords(text, options)
  return Array.from(to, (end, index) => `${shown[index]}:${text.slice(from[index], end)}`)
}

function withPictures(nodes: readonly Inline[]): Inline[] {
  return nodes.map((node) => {
    if (node.type === 'image') return { type: 'text', text: '\ufffc' }
    return 'children' in node ? { ...node, children: withPictures(node.children) } : node
  })
}
