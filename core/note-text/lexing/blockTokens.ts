import type { ColumnAlign } from '../document'
import type { InlineToken } from './inlineTokens'

/** The fields we use of the lexer's block tokens. */
export type BlockToken = {
  type: string
  raw: string
  text?: string
  tokens?: BlockToken[]
  depth?: number
  lang?: string
  codeBlockStyle?: 'indented'
  ordered?: boolean
  start?: number | ''
  loose?: boolean
  items?: ItemToken[]
  header?: CellToken[]
  rows?: CellToken[][]
  align?: ColumnAlign[]
}

export type ItemToken = { raw: string; task: boolean; checked?: boolean; tokens: BlockToken[] }
export type CellToken = { tokens: InlineToken[] }
