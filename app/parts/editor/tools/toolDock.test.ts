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
const cardsHidden = { ...withoutKeyboard, railTop: 800 }

test.each([
  ['above the cards', withoutKeyboard, 100, 1, 700],
  [
    'in the same spot, but half faded, when the cards are half pulled up',
    { ...withoutKeyboard, railTop: 500, raised: 0.5 },
    100,
    0.5,
    500,
  ],
  ['at the bottom without cards', { ...cardsHidden, restingTop: 800 }, 30, 1, 800],
  ['above the keyboard', { ...cardsHidden, keyboard: 300 }, 300, 1, 800],
  [
    'above a format panel that is higher than the keyboard',
    { ...cardsHidden, keyboard: 120, panel: 310 },
    310,
    1,
    800,
  ],
])('places the toolbar %s', (_where, layout, height, opacity, visibleHeight) => {
  expect(toolDock(layout)).toEqual({ bottom: height + PILL_GAP, opacity, visibleHeight })
})
