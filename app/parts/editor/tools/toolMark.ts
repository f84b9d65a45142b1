import type { Glyph } from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'

/** One button of the tool pill. */
export type ToolMark = {
  /** What a screen reader says. */
  label: string
  glyph: Glyph
  isActive?: boolean
  isDisabled?: boolean
  /** Drawn over the corner of the glyph. */
  badge?: ReactNode
  /** A line parts it from the marks before it. */
  startsGroup?: boolean
  onPress(): void
}
