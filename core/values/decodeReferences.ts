const CHARACTERS = new Map(
  Object.entries({
    amp: '&',
    quot: '"',
    apos: "'",
    lt: '<',
    gt: '>',
    nbsp: ' ',
    deg: '°',
    lsquo: '‘',
    rsquo: '’',
    ldquo: '“',
    rdquo: '”',
    sbquo: '‚',
    bdquo: '„',
    laquo: '«',
    raquo: '»',
    ndash: '–',
    mdash: '—',
    hellip: '…',
    times: '×',
    frasl: '⁄',
    bull: '•',
    middot: '·',
    rarr: '→',
    reg: '®',
    trade: '™',
    copy: '©',
    euro: '€',
    pound: '£',
    szlig: 'ß',
    aelig: 'æ',
    AElig: 'Æ',
    oslash: 'ø',
    Oslash: 'Ø',
  }),
)

/** Accents in names such as "eacute" and "Uuml". */
const ACCENTS = new Map(
  Object.entries({
    acute: '\u0301',
    caron: '\u030c',
    cedil: '\u0327',
    circ: '\u0302',
    grave: '\u0300',
    ring: '\u030a',
    tilde: '\u0303',
    uml: '\u0308',
  }),
)

/**
 * Replaces HTML character references, such as "&amp;" and "&#39;", with their characters. Unknown names stay. `write`
 * can write a character differently.
 */
export function decodeReferences(
  text: string,
  write: (character: string) => string = (character) => character,
): string {
  return text.replace(
    /&(?:#(\d{1,6}|x[\da-f]{1,5})|([a-z]{2,7}\d{0,2}));/gi,
    (reference, code, name) => {
      const character = code
        ? String.fromCodePoint(Number(code.replace(/^x/i, '0x')) || 0xfffd)
        : (CHARACTERS.get(name) ?? CHARACTERS.get(name.toLowerCase()) ?? letter(name))
      return character === undefined ? reference : write(character)
    },
  )
}

/** "eacute" is "é". "frac12" is " 1/2", with a space, because "1&frac12;" means 1 1/2. */
function letter(name: string): string | undefined {
  const [, numerator, denominator] = /^frac(\d)(\d)$/i.exec(name) ?? []
  if (numerator) return ` ${numerator}/${denominator}`
  const mark = ACCENTS.get(name.slice(1))
  return mark && `${name.slice(0, 1)}${mark}`.normalize('NFC')
}
