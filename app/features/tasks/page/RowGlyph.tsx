import type { Glyph } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'

export function RowGlyph({ glyph: Drawing }: { glyph: Glyph }) {
  return <Drawing color={useTheme().color.secondary} size={icon.row} />
}
