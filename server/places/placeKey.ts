/** Letters that Unicode doesn't treat as a base letter with an accent. */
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
/** Makes "D.C." match "DC". */
const POINT_IN_INITIALS = /(?<=\b[a-z])\.(?=[a-z]\b)/g
const SPECIAL_LETTERS = new RegExp(`[${Object.keys(LETTERS).join('')}]`, 'g')

/** Normalizes a name or address for search: lower case, without accents or punctuation. */
export function placeKey(text: string): string {
  return text
    .toLowerCase()
    .replace(POINT_IN_INITIALS, '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]+/g, '')
    .replace(SPECIAL_LETTERS, (letter) => LETTERS[letter] ?? letter)
    .replace(/[\0-/:-`{-\u00bf\u2000-\u206f]+/g, ' ')
    .trim()
}
