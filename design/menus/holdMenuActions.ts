import type { Glyph } from '../glyphs/icons'

export type HoldMenuAction = {
  label: string
  /** A short text at the end of the line. */
  detail?: string | null
  /** Replaces `label` and `detail` for screen readers. */
  spokenLabel?: string
  glyph: Glyph
  destructive?: boolean
  onPress(): void
}

/** The position of the held row in the window. */
export type RowFrame = { left: number; top: number; width: number; height: number }
