const PIECE = 60
const WITHIN = 4000
const MAX_REPEATS = 8

/** Whether a text says the same over and over: some models never find their end. */
export function isRepeating(text: string): boolean {
  const piece = text.slice(-PIECE)
  if (piece.length < PIECE) return false
  return text.slice(-WITHIN).split(piece).length > MAX_REPEATS
}
