import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import {
  BoldIcon,
  type Glyph,
  ItalicIcon,
  StrikethroughIcon,
  UnderlineIcon,
} from '@fendles/design/glyphs/icons'

export type FormatGlyph = { command: FormatCommand; glyph: Glyph }

/** The looks of single words that are at hand wherever one formats. */
export const WORD_MARKS: readonly FormatGlyph[] = [
  { command: 'mark.bold', glyph: BoldIcon },
  { command: 'mark.italic', glyph: ItalicIcon },
  { command: 'mark.underline', glyph: UnderlineIcon },
  { command: 'mark.strike', glyph: StrikethroughIcon },
]
