import type { Glyph } from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'

export type ToolButton = {
  /** The name for screen readers. */
  label: string
  glyph: Glyph
  isActive?: boolean
  isDisabled?: boolean
  /** Drawn over the corner of the icon. */
  badge?: ReactNode
  /** Whether a line separates it from the previous button. */
  startsGroup?: boolean
  onPress(): void
}
