import type { Palette } from './palettes'

const noShadow = shadow({ color: 'transparent', opacity: 0, radius: 0, y: 0, elevation: 0 })
const floatShadow = {
  light: shadow({ color: '#101116', opacity: 0.12, radius: 24, y: 8, elevation: 8 }),
  dark: shadow({ color: '#000000', opacity: 0.5, radius: 24, y: 8, elevation: 8 }),
}
const tightShadow = shadow({ color: '#101116', opacity: 0.06, radius: 2, y: 1, elevation: 0 })

/** The soft shadow under pigment surfaces and light cards. */
export const pigmentShadow = shadow({
  color: '#101116',
  opacity: 0.06,
  radius: 8,
  y: 2,
  elevation: 2,
})

export type Shadow = typeof pigmentShadow

/** The paint of a card. On a mood ground a light card is glass. */
export function level1(palette: Palette, { flatGround = false } = {}) {
  const { cardOpaque: opaque, pressed } = palette
  if (palette.mode === 'dark')
    return {
      backgroundColor: palette.card,
      borderColor: palette.hairline,
      borderWidth: 0.5,
      shadow: noShadow,
      opaque,
      pressed,
    }
  return {
    backgroundColor: flatGround ? palette.card : palette.glass,
    borderColor: palette.glassEdge,
    borderWidth: 1,
    shadow: pigmentShadow,
    opaque,
    pressed,
  }
}

/** The paint of a floating surface: a sheet, a menu, a dock. */
export function level2(palette: Palette) {
  const isDark = palette.mode === 'dark'
  return {
    backgroundColor: palette.float,
    dock: palette.float,
    borderColor: isDark ? palette.hairline : 'transparent',
    borderWidth: isDark ? 0.5 : 0,
    shadow: floatShadow[palette.mode],
    shadowTight: isDark ? noShadow : tightShadow,
    /** The blur behind a see-through surface. */
    material: isDark ? ('systemThinMaterialDark' as const) : ('systemThinMaterialLight' as const),
    blur: 70,
  }
}

type ShadowShape = { color: string; opacity: number; radius: number; y: number; elevation: number }

function shadow({ color, opacity, radius, y, elevation }: ShadowShape) {
  return {
    shadowColor: color,
    shadowOpacity: opacity,
    shadowRadius: radius,
    shadowOffset: { width: 0, height: y },
    elevation,
  }
}
