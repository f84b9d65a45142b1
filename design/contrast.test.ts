import { parseHex } from '@fendles/core/fendles/colour'
import { expect, test } from 'vitest'
import { auraCustomStops, moodStops } from './aura'
import { contrastRatio } from './colour/contrastRatio'
import { stationPigment } from './colour/fendleColour'
import { MOOD_NAMES } from './grounds'
import { palettes } from './palettes'
import { PIGMENTS, pigments } from './pigments'
import { cardPaint } from './surfaces'
import { themeFor } from './theme/theme'

const readable = 4.5
type Colours = Record<string, string>

function hardToRead(texts: Colours, grounds: Colours): string[] {
  return Object.entries(texts).flatMap(([name, ink]) =>
    Object.entries(grounds)
      .map(([ground, fill]) => ({ ground, ratio: contrastRatio(ink, fill) }))
      .filter(({ ratio }) => ratio < readable)
      .map(({ ground, ratio }) => `${name} on ${ground}: ${ratio.toFixed(2)}`),
  )
}

test.each(['light', 'dark'] as const)('text is readable on the backgrounds of %s mode', (mode) => {
  const { ink, secondary, tertiary, accent, danger, onAccent, accentSoft, ...rest } = palettes[mode]
  const { ground, card, sheet, well, wellDeep, pressed, stone, mapLand, mapWater } = rest
  const { opaque } = cardPaint(mode, { onMood: true })
  const grounds = { ground, card, opaque, sheet, well, pressed }
  expect([
    ...hardToRead({ ink, secondary, tertiary, accent, danger }, grounds),
    ...hardToRead({ ink, secondary, tertiary }, { wellDeep }),
    ...hardToRead({ ink, secondary }, { stone }),
    ...hardToRead({ secondary }, { mapLand, mapWater }),
    ...hardToRead({ onAccent }, { accent }),
    ...hardToRead({ accent, ink }, { accentSoft }),
  ]).toEqual([])
})

test('recessed areas stand out on coloured backgrounds, and their text is readable', () => {
  const { secondary } = palettes.light
  for (const mood of MOOD_NAMES) {
    const { well } = themeFor('light', mood).color
    for (const ground of Object.values(moodStops[mood])) {
      const shown = laidOver(ground, well)
      expect(contrastRatio(shown, ground)).toBeGreaterThan(1.18)
      expect(hardToRead({ secondary }, { [mood]: shown })).toEqual([])
    }
  }
})

/** Blends a translucent colour with the background under it. */
function laidOver(ground: string, rgba: string): string {
  const [r = 0, g = 0, b = 0, alpha = 1] = rgba.match(/[\d.]+/g)?.map(Number) ?? []
  const below = parseHex(ground) ?? [0, 0, 0]
  const shown = [r, g, b].map((above, i) => above * alpha + (below[i] ?? 0) * (1 - alpha))
  return `#${shown.map((channel) => Math.round(channel).toString(16).padStart(2, '0')).join('')}`
}

test('text is readable on coloured backgrounds', () => {
  const { ink, secondary, tertiary, accent } = palettes.light
  const unreadable = MOOD_NAMES.flatMap((mood) =>
    hardToRead({ ink, secondary, tertiary, accent }, moodStops[mood]),
  )
  expect(unreadable).toEqual([])

  for (let hue = 0; hue < 360; hue += 10)
    expect(hardToRead({ ink }, auraCustomStops(hue))).toEqual([])
})

test('text is readable in and on the pigment colours', () => {
  const { light, dark } = palettes
  const unreadable = PIGMENTS.flatMap((name) => {
    const { fill, mark, tint, deep } = pigments[name]
    const { gradientTop } = stationPigment(name)
    return [
      ...hardToRead({ white: '#FFFFFF' }, { [name]: fill, [`${name} gradient`]: gradientTop }),
      ...hardToRead({ [name]: fill }, { tint, white: '#FFFFFF' }),
      ...hardToRead({ [`${name} mark`]: mark }, { deep, card: dark.card, ground: dark.ground }),
      ...hardToRead({ ink: light.ink, secondary: light.secondary }, { [`${name} tint`]: tint }),
      ...hardToRead({ darkInk: dark.ink, darkSecondary: dark.secondary }, { [name]: deep }),
    ]
  })
  expect(unreadable).toEqual([])
})
