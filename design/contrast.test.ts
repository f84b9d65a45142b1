import { expect, test } from 'vitest'
import { auraCustomStops, auraWeathers } from './aura'
import { accent, dark, fendleOverflow, neutrals, state, surface, text } from './basePalette'
import { contrastRatio } from './colour/contrastRatio'
import { stationPigment } from './colour/fendleColour'
import { AURA_WEATHER_NAMES } from './grounds'
import { palettes } from './palettes'
import { PIGMENTS, pigments } from './pigments'

const readable = 4.5
type Colours = Record<string, string>

/** Every text that falls short on one of its grounds, as "text on ground: ratio". */
function hardToRead(texts: Colours, grounds: Colours): string[] {
  return Object.entries(texts).flatMap(([name, ink]) =>
    Object.entries(grounds)
      .map(([ground, fill]) => ({ ground, ratio: contrastRatio(ink, fill) }))
      .filter(({ ratio }) => ratio < readable)
      .map(({ ground, ratio }) => `${name} on ${ground}: ${ratio.toFixed(2)}`),
  )
}

test.each(['light', 'dark'] as const)('text of the newer screens, %s', (mode) => {
  const { ink, secondary, tertiary, accent, danger, accentOn, accentSoft, ...rest } = palettes[mode]
  const { content, card, cardOpaque, float, well, pressed, flat } = rest
  const grounds = { content, card, cardOpaque, float, well, pressed, flat }
  expect([
    ...hardToRead({ ink, secondary, tertiary, accent, danger }, grounds),
    ...hardToRead({ accentOn }, { accent }),
    ...hardToRead({ accent }, { accentSoft }),
  ]).toEqual([])
})

test('text on the moods', () => {
  const { ink, secondary, tertiary, accent } = palettes.light
  const found = AURA_WEATHER_NAMES.flatMap((mood) =>
    hardToRead({ ink, secondary, tertiary, accent }, auraWeathers[mood]),
  )
  expect(found).toEqual([])

  for (let hue = 0; hue < 360; hue += 10)
    expect(hardToRead({ ink }, auraCustomStops(hue))).toEqual([])
})

test('text of the older screens', () => {
  const { primary, tint, wash, primaryDark, tintDark, washDark } = accent
  const { ground, card, raised, raisedDeep } = dark
  const { stone, stoneDeep, white } = neutrals
  expect([
    ...hardToRead({ ...text, navInactive: neutrals.navInactive }, { ...surface, stone, white }),
    ...hardToRead({ ink: text.ink, mutedOnTint: text.mutedOnTint }, { stoneDeep }),
    ...hardToRead({ primary }, { ...surface, tint, wash }),
    ...hardToRead({ danger: state.danger }, { ...surface }),
    ...hardToRead({ white }, { primary }),
    ...hardToRead(
      { ink: dark.ink, secondary: dark.secondary, muted: dark.muted, danger: state.dangerDark },
      { ground, card, raised, raisedDeep },
    ),
    ...hardToRead({ darkDisabled: dark.secondary }, { disabled: dark.hairlineOnCard }),
    ...hardToRead({ primaryDark }, { ground, card, tintDark, washDark }),
    ...hardToRead({ overflow: fendleOverflow.ink }, { overflow: fendleOverflow.ground }),
  ]).toEqual([])
})

test('text in and on the pigments', () => {
  const found = PIGMENTS.flatMap((name) => {
    const { fill, mark, tint, deep } = pigments[name]
    const { gradientTop } = stationPigment(name)
    const { card, flat } = palettes.dark
    return [
      ...hardToRead({ white: '#FFFFFF' }, { [name]: fill, [`${name} gradient`]: gradientTop }),
      ...hardToRead({ [name]: fill }, { tint, white: '#FFFFFF' }),
      ...hardToRead({ [`${name} mark`]: mark }, { deep, card, flat }),
      ...hardToRead({ ink: text.ink, mutedOnTint: text.mutedOnTint }, { [`${name} tint`]: tint }),
      ...hardToRead({ darkInk: dark.ink, darkSecondary: dark.secondary }, { [name]: deep }),
    ]
  })
  expect(found).toEqual([])
})
