/**
 * The Yjs client ids under which the server writes text. All other ids belong to people's devices. Documents keep these
 * ids forever, so they must never change. Most spell a word in ASCII, such as "SEED".
 */
export const SERVER_CLIENT_IDS = {
  /** For a note's initial text, which every device and the server write identically. */
  seed: 0x53454544,
  ai: 0x41492020,
  /** For text that the server adds by itself, such as a new note's title or a transcript. */
  pipeline: 0x50495045,
  import: 0x494d5054,
  /** For people's changes that don't arrive as document updates, such as ticked tasks. */
  'old-build': 0x4f4c4442,
  undo: 0x554e444f,
  /**
   * For the line break between two people's texts, if both began to write in the same empty line. This id is the
   * highest, so that words added to the first text stay before the line break. In older documents, it's 0xffffffff, which
   * now counts as a person's.
   */
  split: 2 ** 33,
} as const

// If two people insert text at the same place, Yjs puts the text with the lower client id first. So words get low ids, and
// text that begins with a line break gets high ids. Most of the server's ids are in between. For example, one person adds
// " and eggs" after "milk" while another adds a new line "bread" there. The result is "milk and eggs" and "bread", not
// "milk" and "bread and eggs".
//
// Older apps gave any text a random id below 2 ** 32. The high ids start there, so that `deleteLooseMarkers` never takes
// an "x" that somebody typed for a tick.
const MAX_WORDS_ID = 2 ** 30
const MIN_LINES_ID = 2 ** 32

export function wordsClientId(random: number): number {
  return random % MAX_WORDS_ID
}

/** Use this id for text that begins with a line break, and `wordsId` for all other text. */
export function linesClientId(wordsId: number): number {
  return MIN_LINES_ID + wordsClientId(wordsId)
}

export function isLinesClientId(id: number): boolean {
  return id >= MIN_LINES_ID
}

const reserved = new Set<number>(Object.values(SERVER_CLIENT_IDS))

export function isReservedClientId(id: number): boolean {
  return reserved.has(id)
}
