/** A code point that belongs to the character before it, such as an accent or a skin tone. */
const COMBINES_WITH_PREVIOUS =
  /^(?:\u200d|[\p{M}\p{Emoji_Modifier}\u1160-\u11ff\u{e0020}-\u{e007f}])/u
const FLAG_HALVES_AT_END = /\p{Regional_Indicator}+$/u
/** In UTF-16 units. Only nonsense is longer, such as a letter with a thousand accents. */
const MAX_CHARACTER_LENGTH = 40

/**
 * Cuts a text to at most `length` UTF-16 units, never within a character such as an accented letter, a flag or a
 * family emoji.
 */
export function cutText(text: string, length: number): string {
  if (text.length <= length) return text
  for (let end = length; end >= Math.max(0, length - MAX_CHARACTER_LENGTH); end--) {
    if (isBetweenCharacters(text, end)) return text.slice(0, end)
  }
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')
}

function isBetweenCharacters(text: string, at: number): boolean {
  const before = text.slice(Math.max(0, at - 2 * MAX_CHARACTER_LENGTH), at)
  const after = text.slice(at, at + 2)
  if (
    /[\uD800-\uDBFF]$/.test(before) ||
    before.endsWith('\u200d') ||
    COMBINES_WITH_PREVIOUS.test(after)
  )
    return false
  const halves = /^\p{Regional_Indicator}/u.test(after) ? FLAG_HALVES_AT_END.exec(before)?.[0] : ''
  return ((halves?.length ?? 0) / 2) % 2 === 0
}
