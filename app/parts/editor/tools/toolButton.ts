import type { Glyph } from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'

export type ToolButton = {
  /** For screen readers. */
  label: string
  glyph: Glyph
  /** Only for buttons that can be switched on and off. */
  isActive?: boolean
  isDisabled?: boolean
  badge?: ReactNode
  startsGroup?: boolean
  onPress(): void
}
