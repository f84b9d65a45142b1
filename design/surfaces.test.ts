import { expect, test } from 'vitest'
import { cardPaint, sheetPaint } from './surfaces'

test('a light card is translucent on a coloured background, and solid otherwise', () => {
  const edge = { borderColor: 'rgba(255,255,255,0.65)', borderWidth: 1 }
  const glass = { ...edge, backgroundColor: 'rgba(252,245,241,0.74)' }
  expect(cardPaint('light', { onMood: true })).toMatchObject(glass)
  expect(cardPaint('light', { onMood: false })).toMatchObject({
    ...edge,
    backgroundColor: '#FFFFFF',
  })
})

test('in dark mode, a thin border replaces the shadow of cards and the tight shadow of sheets', () => {
  const edge = { borderColor: '#32333D', borderWidth: 0.5 }
  const noShadow = { shadowOpacity: 0, elevation: 0 }
  expect(cardPaint('dark', { onMood: false })).toMatchObject({ ...edge, shadow: noShadow })
  expect(sheetPaint('dark')).toMatchObject({ ...edge, shadowTight: noShadow })
})
