import { expect, test } from 'vitest'
import {
  keyboardDownTop,
  MIN_TEXT_HEIGHT,
  SHEET_GRAB_BAND,
  type SheetRoom,
  sheetFrame,
  sheetRestTop,
} from './sheetGeometry'

const phone: SheetRoom = {
  windowHeight: 852,
  safeTop: 59,
  safeBottom: 34,
  keyboardHeight: 336,
  keyboardProgress: 1,
  dockHeight: 52,
  textHeight: 96,
  pageTextTop: 103,
}

test.each<[string, Partial<SheetRoom>, number]>([
  // The keyboard begins at 516, the home indicator at 818.
  ['above the keyboard, just high enough for its text', {}, 516 - 52 - 96 - SHEET_GRAB_BAND],
  ['at most halfway up the free space', { textHeight: 900 }, 516 - (516 - 59) / 2],
  [
    'higher on a small phone, so that the text stays visible',
    { windowHeight: 568, safeTop: 20, keyboardHeight: 253, dockHeight: 115, textHeight: 900 },
    315 - 115 - MIN_TEXT_HEIGHT - SHEET_GRAB_BAND,
  ],
  [
    'below the status bar, if there is no room at all',
    { windowHeight: 320, safeTop: 20, keyboardHeight: 150, dockHeight: 115 },
    20,
  ],
  [
    'above the home indicator, if the keyboard is closed',
    { keyboardHeight: 0, keyboardProgress: 0 },
    818 - 52 - 96 - SHEET_GRAB_BAND,
  ],
  [
    'at the bottom of the window, if there is no home indicator',
    { keyboardHeight: 0, keyboardProgress: 0, safeBottom: 0 },
    852 - 52 - 96 - SHEET_GRAB_BAND,
  ],
])('the sheet rests %s', (_where, change, top) => {
  expect(sheetRestTop({ ...phone, ...change })).toBe(top)
})

test('places the text below the handle of the sheet, or below the bar of the full page', () => {
  const restTop = sheetRestTop(phone)
  const sheet = sheetFrame(restTop, restTop, phone)
  expect(phone.pageTextTop + sheet.pageShift).toBe(restTop + SHEET_GRAB_BAND)
  expect(sheet).toMatchObject({ dockOpacity: 1, barOpacity: 0, groundOpacity: 0 })
  expect(sheet.coveredFrom).toBe(516 - phone.dockHeight)

  const page = sheetFrame(0, restTop, phone)
  expect(page).toMatchObject({ pageShift: 0, dockOpacity: 0, barOpacity: 1, cornerRadius: 0 })
  expect(page.coveredFrom).toBe(phone.windowHeight)
})

test('never moves backwards while growing into a page', () => {
  const restTop = sheetRestTop(phone)
  const tops = Array.from({ length: 50 }, (_, step) => restTop * (1 - step / 49))
  const frames = tops.map((top) => sheetFrame(top, restTop, phone))
  for (const [index, frame] of frames.entries()) {
    const before = frames[index - 1] ?? frame
    expect(frame.pageShift).toBeLessThanOrEqual(before.pageShift)
    expect(frame.coveredFrom).toBeGreaterThanOrEqual(before.coveredFrom)
    expect(frame.barOpacity).toBeGreaterThanOrEqual(before.barOpacity)
  }
})

test('moves the dock along when the sheet is pulled down', () => {
  const restTop = sheetRestTop(phone)
  const rest = sheetFrame(restTop, restTop, phone)
  const pulled = sheetFrame(restTop + 40, restTop, phone)
  expect(pulled.dockTop - rest.dockTop).toBe(40)
  expect(pulled.coveredFrom - rest.coveredFrom).toBe(40)
  expect(keyboardDownTop(phone)).toBeGreaterThan(restTop)
})
