export type SerializedBlocks = {
  lines: string[]
  /** For each block its lines, `to` excluded; a separating empty line belongs to the later block. */
  ranges: { from: number; to: number }[]
}

/** Filled while writing, for callers that pass it in. */
export type SerializeDetail = {
  /** True at each block that got a separating empty line. */
  separated?: boolean[]
  spots?: TextSpot[]
}

/** Where the text of one inline line stands. */
export type TextSpot = {
  block: number
  /** Which line of the block: item by item, row and cell, or line of a quote. */
  path: number[]
  line: number
  col: number
  /** Table cells only. */
  length?: number
  /** How many lines the text took, when more than one. */
  lines?: number
}
