import { expect, test } from 'vitest'
import {
  type ConsequenceParts,
  consequenceActionBandHeight,
  consequenceChromeHeight,
  consequenceSheetLayout,
  consequenceSheetTopY,
  headlineBlockHeight,
} from './consequenceSheetGeometry'
import {
  createFendleFooterState,
  editFendleContentHeight,
  fendleSheetLayout,
  fendleSheetTopY,
  moveFendleFooterState,
  movePickerContentHeight,
  recentChangesContentHeight,
} from './fendleSheetGeometry'
import { overflowMenuContentHeight } from './overflowMenuHeight'
import {
  FOOTER_BUTTON_HEIGHT,
  FOOTER_BUTTON_TOP_OFFSET,
  GRABBER_BAND_HEIGHT,
  SCROLL_BOTTOM_PAD,
  SECTION_RULE_HEIGHT,
  SHEET_MAX_HEIGHT,
  SHEET_SAFE_BOTTOM,
  sectionStackHeight,
  sheetLayout,
} from './sheetChrome'
import { sortSheetContentHeight } from './sortSheetHeight'

const noRows = { hasAssist: false, canAddSubFendle: false, canDelete: false }
const allRows = { hasAssist: true, canAddSubFendle: true, canDelete: true }

test.each([
  ['no rows', noRows, 244 + SECTION_RULE_HEIGHT],
  ['help only', { ...noRows, hasAssist: true }, 268 + SECTION_RULE_HEIGHT],
  [
    'every row',
    { ...allRows, canOpenRecentChanges: true, canPin: true, canFill: true },
    498 + 2 * SECTION_RULE_HEIGHT,
  ],
])('the edit sheet with %s', (_rows, rows, height) => {
  expect(editFendleContentHeight(rows)).toBe(height)
})

test('content heights count their rows', () => {
  expect([0, 3].map(recentChangesContentHeight)).toEqual([46, 138])
  expect([movePickerContentHeight(1, false), movePickerContentHeight(3, true)]).toEqual([40, 150])
  expect(sectionStackHeight([])).toBe(0)
  expect(sectionStackHeight([40, 60, 20])).toBe(120 + 2 * SECTION_RULE_HEIGHT)
  expect(overflowMenuContentHeight(2)).toBe(92)
})

const layouts = {
  sheetLayout,
  fendleSheetLayout,
  consequenceSheetLayout: (contentHeight: number, hasPill: boolean) =>
    consequenceSheetLayout({ contentHeight, pillCount: hasPill ? 1 : 0, headlineLines: 1 }),
}

test.each(Object.entries(layouts))('%s scrolls only a body that has no room', (_name, layout) => {
  for (const hasFooter of [true, false]) {
    const chrome = layout(0, hasFooter).height
    const fits = SHEET_MAX_HEIGHT - chrome
    expect(layout(fits, hasFooter)).toMatchObject({ height: SHEET_MAX_HEIGHT, scrolls: false })
    expect(layout(fits + 1, hasFooter)).toMatchObject({ height: SHEET_MAX_HEIGHT, scrolls: true })
  }
})

test('a consequence sheet adds up its parts', () => {
  expect([headlineBlockHeight(), headlineBlockHeight(2)]).toEqual([46, 70])
  const onePill = FOOTER_BUTTON_TOP_OFFSET + FOOTER_BUTTON_HEIGHT
  expect([0, 1, 2].map(consequenceActionBandHeight)).toEqual([
    0,
    onePill,
    onePill + FOOTER_BUTTON_HEIGHT + 9,
  ])
  expect(consequenceChromeHeight({})).toBe(
    GRABBER_BAND_HEIGHT + SCROLL_BOTTOM_PAD + SHEET_SAFE_BOTTOM,
  )
})

const consequence = (contentHeight: number, parts: ConsequenceParts) => () =>
  consequenceSheetLayout({ contentHeight, ...parts })

test.each([
  [() => movePickerContentHeight(2.5, true), 'rowCount must be an integer ≥ 1, got 2.5'],
  [
    () => fendleSheetLayout(Number.NaN, false),
    'fendleSheetHeight: contentHeight must be ≥ 0, got NaN',
  ],
  [() => fendleSheetTopY(-5, false, 0), 'fendleSheetTopY: screenHeight must be > 0, got 0'],
  [() => fendleSheetTopY(-5, false, 800), 'fendleSheetHeight: contentHeight must be ≥ 0, got -5'],
  [consequence(-1, { pillCount: -1 }), 'contentHeight must be a finite number ≥ 0, got -1'],
  [consequence(0, { headlineLines: 1.5, pillCount: -1 }), 'lines must be an integer ≥ 1, got 1.5'],
  [consequence(0, { pillCount: -1 }), 'pillCount must be an integer ≥ 0, got -1'],
  [
    () => consequenceSheetTopY({ contentHeight: -1 }, 0),
    'screenHeight must be a finite number > 0',
  ],
  [() => sortSheetContentHeight({ options: [], groupOptions: [] }), 'at least one option row'],
])('bad measures are refused %#', (measure, message) => {
  expect(measure).toThrow(message)
})

test('footers wait for something to do', () => {
  expect(createFendleFooterState('  ').enabled).toBe(false)
  expect(createFendleFooterState(' Books').enabled).toBe(true)
  expect(moveFendleFooterState('a', 'a').enabled).toBe(false)
  expect(moveFendleFooterState(null, 'a').enabled).toBe(true)
})

test.each([
  [1, false, 2 * 46],
  [0.8, true, 2 * 46],
  [Number.NaN, true, 2 * 46],
  [1.4, true, 2 * 46 + 20 + 16],
  [2, false, 2 * (2 * 40 + 16)],
])('two sort options at text size %d, with a note: %s', (fontScale, withNote, height) => {
  const view = { options: ['Name', 'Date'], groupOptions: ['None'], layouts: ['Rows'] }
  expect(sortSheetContentHeight(view, fontScale, withNote)).toBe(height)
})

test('sections of a sort sheet show once they offer a choice', () => {
  const view = { options: ['Name'], groupOptions: ['None', 'Month'], layouts: ['Rows', 'Tiles'] }
  expect(sortSheetContentHeight(view)).toBe(46 + (30 + 2 * 46) + 60)
})
