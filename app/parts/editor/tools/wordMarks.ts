import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import {
  BoldIcon,
  type Glyph,
  ItalicIcon,
  StrikethroughIcon,
  UnderlineIcon,
} from '@fendles/design/glyphs/icons'

export type FormatGlyph = { command: FormatCommand; glyph: Glyph }

export const COMMON_FORMATS: readonly FormatGlyph[] = [
  { command: 'mark.bold', glyph: BoldIcon },
  { command: 'mark.italic', glyph: ItalicIcon },
  { command: 'mark.underline', glyph: UnderlineIcon },
  { command: 'mark.strike', glyph: StrikethroughIcon },
]
