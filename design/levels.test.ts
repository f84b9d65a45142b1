import { expect, test } from 'vitest'
import { level1, level2, pigmentShadow } from './levels'
import { palettes } from './palettes'

test('a light card is glass over a mood and solid on a flat ground', () => {
  const edge = { borderColor: 'rgba(255,255,255,0.65)', borderWidth: 1, shadow: pigmentShadow }
  expect(level1(palettes.light)).toMatchObject({
    backgroundColor: 'rgba(252,245,241,0.74)',
    ...edge,
  })
  expect(level1(palettes.light, { flatGround: true })).toMatchObject({
    backgroundColor: '#FFFFFF',
    ...edge,
  })
})

test('a dark surface has a hairline edge in place of light and shadow', () => {
  const edge = { borderColor: '#32333D', borderWidth: 0.5 }
  for (const flatGround of [true, false])
    expect(level1(palettes.dark, { flatGround })).toMatchObject({
      backgroundColor: '#1D1E25',
      ...edge,
      shadow: { shadowOpacity: 0, elevation: 0 },
    })
  expect(level2(palettes.dark)).toMatchObject({ ...edge, shadowTight: { shadowOpacity: 0 } })
})
