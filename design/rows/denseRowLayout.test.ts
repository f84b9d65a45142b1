import { expect, test } from 'vitest'
import { type LeadingEntry, leadingSlotExists } from './denseRowLayout'

const note: LeadingEntry = { kind: 'glyph', key: 'note' }
const film: LeadingEntry = { kind: 'glyph', key: 'film' }
const tick: LeadingEntry = { kind: 'control' }

test.each<[string, LeadingEntry[]]>([
  ['a glyph on some rows', [note, null]],
  ['different glyphs', [note, film]],
  ['a control', [null, tick]],
])('a list with %s reserves space before its titles', (_what, entries) => {
  expect(leadingSlotExists(entries)).toBe(true)
})

test.each<[string, LeadingEntry[]]>([
  ['no rows', []],
  ['no glyphs', [null, null]],
  ['the same glyph on every row', [note, note]],
])('a list with %s reserves no space before its titles', (_what, entries) => {
  expect(leadingSlotExists(entries)).toBe(false)
})
