import { expect, test } from 'vitest'
import {
  type LeadingEntry,
  leadingSlotExists,
  metaRightInset,
  resolveRowColumns,
} from './denseRowLayout'

const chevron = { chevron: true }
const fendleSquare = { fendleSquare: true }

test.each([
  ['a short meta', { desiredMetaWidth: 80 }, [15, 378, 80, 271]],
  ['a long meta', { desiredMetaWidth: 500 }, [15, 378, 168, 183]],
  ['no meta', { desiredMetaWidth: -5 }, [15, 378, 0, 351]],
  [
    'a slot and a chevron',
    { hasLeadingSlot: true, trailing: chevron, desiredMetaWidth: 500 },
    [43, 358, 168, 135],
  ],
  [
    'a slot and a fendle square',
    { hasLeadingSlot: true, trailing: fendleSquare, desiredMetaWidth: 500 },
    [43, 360, 168, 137],
  ],
  [
    'a narrow row',
    { hasLeadingSlot: true, trailing: chevron, desiredMetaWidth: 200, rowWidth: 320 },
    [43, 285, 130, 100],
  ],
  ['a very narrow row', { desiredMetaWidth: 60, rowWidth: 200 }, [15, 185, 58, 100]],
  [
    'a row without room for its meta',
    { hasLeadingSlot: true, trailing: chevron, desiredMetaWidth: 100, rowWidth: 150 },
    [43, 115, 0, 100],
  ],
])('the columns of %s', (_row, row, [titleX, metaRightEdge, metaMaxWidth, titleMaxWidth]) => {
  expect(resolveRowColumns({ hasLeadingSlot: false, ...row })).toEqual({
    titleX,
    metaRightEdge,
    metaMaxWidth,
    titleMaxWidth,
  })
})

test('a row never ends in a square and a chevron', () => {
  expect(() => metaRightInset({ fendleSquare: true, chevron: true })).toThrow('never co-occur')
})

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
])('a list with %s reserves a leading slot: %s', (_list, entries, expected) => {
  expect(leadingSlotExists(entries)).toBe(expected)
})
