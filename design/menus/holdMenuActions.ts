import type { Glyph } from '../glyphs/icons'

export type HoldMenuAction = {
  label: string
  /** Small words at the end of the line. */
  detail?: string | null
  /** What a screen reader says in place of both. */
  spokenLabel?: string
  glyph: Glyph
  destructive?: boolean
  onPress(): void
}

/** Where the held row is in the window. */
export type HeldFrame = { left: number; top: number; width: number; height: number }
