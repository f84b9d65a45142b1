import { expect, test } from 'vitest'
import { palettes } from '../palettes'
import { contrastRatio } from './contrastRatio'
import { eventColours, fendleEventColour } from './eventColours'
import { pigmentOfStoredColour } from './fendleColour'
import { hexForHue } from './hueStrip'

const light = { mode: 'light', color: palettes.light } as const
const dark = { mode: 'dark', color: palettes.dark } as const

test('draws events in the colour of their fendle', () => {
  expect(eventColours(light, '#a32a16')).toEqual({ fill: '#FFD2C9', ink: '#A32A16' })
  expect(eventColours(dark, '#a32a16')).toEqual({ fill: '#442822', ink: '#EA8470' })
})

test.each([null, 'sky', '#808080'])('an event with the colour %j is drawn in grey', (colour) => {
  expect(eventColours(light, colour)).toEqual({ fill: '#E9EAEF', ink: '#62667A' })
  expect(eventColours(dark, colour)).toEqual({ fill: '#2A2B34', ink: '#9498AB' })
})

test('event text is readable on its background in every hue that a person can choose', () => {
  for (let hue = 0; hue < 360; hue++)
    for (const theme of [light, dark]) {
      const { fill, ink } = eventColours(theme, hexForHue(hue))
      expect(contrastRatio(ink, fill), `hue ${hue}, ${theme.mode}`).toBeGreaterThanOrEqual(4.5)
    }
})

test('events on a fendle with a custom colour use the nearest standard colour', () => {
  expect(fendleEventColour(pigmentOfStoredColour('#ff5533'))).toBe('#A32A16')
  expect(fendleEventColour(null)).toBeNull()
})
