import { expect, test } from 'vitest'
import { type LeadingEntry, leadingSlotExists } from './denseRowLayout'

const note: LeadingEntry = { kind: 'glyph', key: 'note' }
const film: LeadingEntry = { kind: 'glyph', key: 'film' }
const tick: LeadingEntry = { kind: 'control' }

test.each<[string, LeadingEntry[], boolean]>([
  ['nothing', [], false],
  ['rows without glyphs', [null, null], false],
  ['the same glyph everywhere', [note, note], false],
  ['a glyph on some rows', [note, null], true],
  ['different glyphs', [note, film], true],
  ['a control', [null, tick], true],
])('a list with %s reserves a leading slot: $2', (_list, entries, expected) => {
  expect(leadingSlotExists(entries)).toBe(expected)
})
