/**
 * The Yjs client ids under which the server writes text. All other ids belong to people's devices. Documents keep these
 * ids forever, so they must never change. Most spell a word in ASCII, such as "SEED".
 */
export const SERVER_CLIENT_IDS = {
  /** For a note's initial text, which every device and the server write identically. */
  seed: 0x53454544,
  ai: 0x41492020,
  pipeline: 0x50495045,
  import: 0x494d5054,
  /** For people's changes that don't arrive as document updates, such as ticked tasks. */
  'old-build': 0x4f4c4442,
  undo: 0x554e444f,
  /**
   * For the line break between two people's texts, if both began to write in the same empty line. This id is the
   * highest, so that words added to the first text stay before the line break.
   */
  split: 0xffffffff,
} as const

// Text that several people insert at the same place is ordered by their client ids. Ids for words are the lowest, then
// come most of the server's, then those for new lines. So words that somebody adds to a line hardly ever end up in a
// line that somebody else began below it.
const MAX_WORDS_ID = 2 ** 30
const MIN_LINES_ID = 2 ** 31

export function wordsClientId(random: number): number {
  return random % MAX_WORDS_ID
}

/** The client id under which the same device writes text that begins with a line break. */
export function linesClientId(wordsId: number): number {
  return MIN_LINES_ID + wordsClientId(wordsId)
}

const reserved = new Set<number>(Object.values(SERVER_CLIENT_IDS))

export function isReservedClientId(id: number): boolean {
  return reserved.has(id)
}
