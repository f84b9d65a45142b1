/** Letters that are no others with an accent. */
const LETTERS: Record<string, string> = {
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  ı: 'i',
  æ: 'ae',
  œ: 'oe',
  ß: 'ss',
  þ: 'th',
}
/** "D.C." is also written "DC". */
const POINT_IN_INITIALS = /(?<=\b[a-z])\.(?=[a-z]\b)/g
const OWN_LETTERS = new RegExp(`[${Object.keys(LETTERS).join('')}]`, 'g')

/**
 * The words of a name or address as people type them, without accents. The general rules for names
 * know more of the world's writing, and would take ten times as long for each of a hundred thousand.
 */
export function placeKey(text: string): string {
  return text
    .toLowerCase()
    .replace(POINT_IN_INITIALS, '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]+/g, '')
    .replace(OWN_LETTERS, (letter) => LETTERS[letter] ?? letter)
    .replace(/[\0-/:-`{-\u00bf\u2000-\u206f]+/g, ' ')
    .trim()
}
