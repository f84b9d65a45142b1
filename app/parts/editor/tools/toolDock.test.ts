import { expect, test } from 'vitest'
import { PILL_GAP, toolDock } from './toolDock'

const withoutKeyboard = {
  windowHeight: 800,
  railTop: 700,
  restingTop: 700,
  raised: 0,
  keyboard: 0,
  panel: 0,
  safeBottom: 30,
}
const writing = { ...withoutKeyboard, railTop: 800 }

test.each([
  ['over the resting cards', withoutKeyboard, 100, 1, 700],
  [
    'in the same place while the cards cover it',
    { ...withoutKeyboard, railTop: 500, raised: 0.5 },
    100,
    0.5,
    500,
  ],
  ['at the foot without cards', { ...writing, restingTop: 800 }, 30, 1, 800],
  ['over the keyboard', { ...writing, keyboard: 300 }, 300, 1, 800],
  ['over the panel that takes its place', { ...writing, keyboard: 120, panel: 310 }, 310, 1, 800],
])('places the toolbar %s', (_where, around, foot, opacity, visibleHeight) => {
  expect(toolDock(around)).toEqual({ bottom: foot + PILL_GAP, opacity, visibleHeight })
})
