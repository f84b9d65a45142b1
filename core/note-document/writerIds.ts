/**
 * Under these ids the server's own writers put text into a note's document; every other id is a
 * person's device. Documents keep them for ever, so none may change. As bytes they read as words.
 */
export const SERVER_CLIENT_IDS = {
  /** A note's first words, which every device and the server write alike. */
  seed: 0x53454544,
  ai: 0x41492020,
  pipeline: 0x50495045,
  import: 0x494d5054,
  /** For devices that send whole texts. */
  'old-build': 0x4f4c4442,
  undo: 0x554e444f,
} as const

// What several people write at one place stands in the order of their client ids. The ids of words come
// first, then the server's own, then those of new lines. So words that somebody adds to a line never end
// up in a line that somebody else began below it.
const MAX_WORDS_ID = 2 ** 30
const MIN_LINES_ID = 2 ** 31

/** The id under which a device writes, made from a random one. */
export function wordsClientId(random: number): number {
  return random % MAX_WORDS_ID
}

/** The id under which the same device writes text that begins with a line break. */
export function linesClientId(wordsId: number): number {
  return MIN_LINES_ID + wordsClientId(wordsId)
}

const reserved = new Set<number>(Object.values(SERVER_CLIENT_IDS))

export function isReservedClientId(id: number): boolean {
  return reserved.has(id)
}
