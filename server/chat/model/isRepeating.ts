const PIECE_LENGTH = 60
const SEARCHED_LENGTH = 4000
const MAX_REPEATS = 8

/** Some models get stuck and repeat the same words forever. */
export function isRepeating(text: string): boolean {
  const piece = text.slice(-PIECE_LENGTH)
  if (piece.length < PIECE_LENGTH) return false
  return text.slice(-SEARCHED_LENGTH).split(piece).length > MAX_REPEATS
}
