import { type Aura, auraOf } from '../aura'
import type { GroundTarget } from '../grounds'
import { type Kind, kindPigments } from '../kinds'
import { level1, level2 } from '../levels'
import { type Palette, palettes, type ThemeMode } from '../palettes'
import { type PigmentName, pigments } from '../pigments'

/** What the newer screens draw with: everything that changes with the mode and the ground. */
export type DesignTheme = {
  mode: ThemeMode
  color: Palette
  ground: { base: string; aura: Aura | null }
  /** Cards are see-through over an aura. */
  glass: boolean
  level1: ReturnType<typeof level1>
  level2: ReturnType<typeof level2>
}

/** In dark mode every ground is flat. */
export function themeFor(mode: ThemeMode, target: GroundTarget): DesignTheme {
  const color = palettes[mode]
  const aura = mode === 'dark' || target === 'plain' ? null : auraOf(target)
  return {
    mode,
    color,
    ground: { base: aura?.base ?? color.flat, aura },
    glass: aura !== null,
    level1: level1(color, { flatGround: aura === null }),
    level2: level2(color),
  }
}

/** A pigment as a mark on the theme's ground. */
export function pigmentMark({ mode }: Pick<DesignTheme, 'mode'>, pigment: PigmentName): string {
  return pigments[pigment][mode === 'dark' ? 'mark' : 'fill']
}

type Paints = Pick<DesignTheme, 'mode' | 'color'>

export function kindMark(theme: Paints, kind: Kind): string {
  const pigment = kindPigments[kind]
  return pigment === null ? theme.color.secondary : pigmentMark(theme, pigment)
}

export function kindTint(theme: Paints, kind: Kind): string {
  const pigment = kindPigments[kind]
  if (pigment === null) return theme.color.well
  return pigments[pigment][theme.mode === 'dark' ? 'deep' : 'tint']
}
