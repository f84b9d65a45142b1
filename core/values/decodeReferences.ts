import { decodeHTMLStrict } from 'entities'

/**
 * Replaces HTML character references, such as "&amp;", "&Delta;" and "&#39;", with their characters. Unknown names stay.
 * `write` can write a character differently, also depending on its offset.
 */
export function decodeReferences(
  text: string,
  write: (character: string, offset: number) => string = (character) => character,
): string {
  return text.replace(
    /&(?:#(\d{1,6}|x[\da-f]{1,5})|[a-z][a-z\d]{1,30});/gi,
    (reference, code, offset) => {
      const character = code
        ? String.fromCodePoint(Number(code.replace(/^x/i, '0x')) || 0xfffd)
        : namedCharacter(reference)
      return character === reference ? reference : write(character, offset)
    },
  )
}

/** "&frac12;" is " 1/2", with a space, because "1&frac12;" means 1 1/2. */
function namedCharacter(reference: string): string {
  const [, numerator, denominator] = /^&frac(\d)(\d);$/i.exec(reference) ?? []
  if (numerator) return ` ${numerator}/${denominator}`
  return decodeHTMLStrict(reference).replace('\u00a0', ' ')
}
