export type SerializedBlocks = {
  lines: string[]
  /** The line range of each block, with `to` excluded. An empty line added between two blocks belongs to the second. */
  ranges: { from: number; to: number }[]
}

/** Callers that need these details pass an empty object, which the writer fills in. */
export type SerializeDetail = {
  /** True for each block that is preceded by an added empty line. */
  separated?: boolean[]
  spots?: TextSpot[]
}

export type TextSpot = {
  block: number
  /** Indexes within the block: [item], [item, nested list, item], [table row, cell] or [line of a quote]. */
  path: number[]
  line: number
  col: number
  /** The length of the text in a table cell. Other texts take up the rest of their line. */
  length?: number
  /** How many lines the text takes, if more than one. */
  lines?: number
}
