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

const reserved = new Set<number>(Object.values(SERVER_CLIENT_IDS))

export function isReservedClientId(id: number): boolean {
  return reserved.has(id)
}
