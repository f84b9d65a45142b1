import { expect, test } from 'vitest'
import {
  keyboardGoesWithSheet,
  sheetBackAnswer,
  sheetLayer,
  sheetSwipeBlocks,
  sheetTopLimit,
} from './sheetRules'

test('a closing sheet answers nothing, and one that must stay keeps its body in reach', () => {
  expect(sheetLayer({ visible: true, closing: true, canDismiss: true })).toEqual({
    open: false,
    backdropPress: 'none',
    backdropAccessible: false,
    backdropRole: null,
    bodyReachable: false,
    keyboardBlurBehavior: 'none',
  })
  expect(sheetLayer({ visible: true, closing: false, canDismiss: false })).toEqual({
    open: true,
    backdropPress: 'none',
    backdropAccessible: false,
    backdropRole: 'button',
    bodyReachable: true,
    keyboardBlurBehavior: 'restore',
  })
})

test.each([
  [false, true, 'not_mine'],
  [true, false, 'swallow'],
  [true, true, 'close'],
] as const)('back with open %s and dismissable %s: %s', (open, canDismiss, answer) => {
  expect(sheetBackAnswer({ open, canDismiss })).toBe(answer)
})

test('every reason against a swipe is told, for a visible sheet', () => {
  const state = { closing: true, dismissable: false, busy: true, draggable: false }
  expect(sheetSwipeBlocks({ visible: false, ...state })).toEqual([])
  expect(sheetSwipeBlocks({ visible: true, ...state })).toEqual([
    'closing',
    'not_dismissable',
    'busy',
    'not_draggable',
  ])
})

test.each([
  ['ios', undefined, undefined, undefined],
  ['ios', 59, undefined, 59],
  ['android', undefined, undefined, 40],
  ['android', 100, undefined, 100],
  ['android', 10, 48, 64],
])('on %s with %j asked and a status bar of %j', (platform, asked, statusBarHeight, limit) => {
  expect(sheetTopLimit({ platform, asked, safeTop: 24, statusBarHeight })).toBe(limit)
})

test('only a keyboard that came with the sheet leaves with it', () => {
  expect(keyboardGoesWithSheet({ upWhenOpened: false, upNow: true })).toBe(true)
  expect(keyboardGoesWithSheet({ upWhenOpened: true, upNow: true })).toBe(false)
})
