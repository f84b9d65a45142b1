import { subscriptText, superscriptText } from './superscriptText'

/** Writes a formula (MathML) in one line of plain text, such as "x² = (a+1)/2". */
export function formulaText(element: Element): string {
  const parts = [...element.children].map(formulaText)
  const [first = '', second = '', third = ''] = parts
  switch (element.localName) {
    case 'semantics':
      // The other children contain the same formula in other notations.
      return first
    case 'mfrac':
      // Without a line it isn't a fraction but "n choose k", written like a vector.
      return Number.parseFloat(element.getAttribute('linethickness') ?? '') === 0
        ? `${first}; ${second}`
        : `${grouped(first)}/${grouped(second)}`
    case 'msqrt':
      return `√${grouped(parts.join(''))}`
    case 'mroot':
      return `${raised(second)}√${grouped(first)}`
    case 'msup':
      return first + raised(second, first)
    case 'mover':
      return first + ((first.length === 1 && ACCENTS[second]) || raised(second, first))
    case 'msub':
    case 'munder':
    case 'msubsup':
    case 'munderover': {
      const name = first.trimEnd()
      return name + lowered(second, first) + raised(third, first) + first.slice(name.length)
    }
    case 'mtr':
      return parts.join(' ')
    case 'mtable':
      return parts.join('; ')
    default:
      return parts.length > 0 ? product(element, parts) : wordsIn(element)
  }
}

/** In "(a/b)c", the brackets keep "c" out of the denominator. In "K₀10", the index isn't part of the number. */
function product({ children }: Element, parts: readonly string[]): string {
  const isFactor = (text: string) => /^[\p{L}\p{N}(√∫∑]/u.test(text)
  return parts
    .map((part, at) => {
      const after = parts[at + 1] ?? ''
      return isFraction(children[at]) && isFactor(after)
        ? `(${part})`
        : part.replace(INDEX_AT_END, (index) => subscriptText(index, { before: '', after }))
    })
    .join('')
}

const INDEX_AT_END = /(?<=[\p{L}\p{M}])\d+$/u

/** Encyclopedias put each fraction into a group of its own. */
function isFraction(element: Element | undefined): boolean {
  const [first, second] = element?.localName === 'mrow' ? element.children : []
  return element?.localName === 'mfrac' || (!second && !!first && isFraction(first))
}

/** The marks over letters such as x̄ (a mean) and β̂ (an estimate), and their combining forms. */
const ACCENTS: Record<string, string> = {
  '¯': '\u0304',
  ˉ: '\u0304',
  '^': '\u0302',
  ˆ: '\u0302',
  '~': '\u0303',
  '˜': '\u0303',
  '˙': '\u0307',
  '→': '\u20d7',
}

/** Formulas contain invisible characters that mean "times" or "of". Spaces at the ends come from how the page is written. */
function wordsIn({ textContent }: Element): string {
  return textContent
    .replace(/^[ \t\r\n]+|[ \t\r\n]+$/g, '')
    .replaceAll('\u2061', ' ')
    .replace(/[\u2062-\u2064]/g, '')
    .replace(/\s+/g, ' ')
}

const isOnePart = (text: string) => /^[\p{L}\p{N}.,∞]*$/u.test(text)

const grouped = (text: string) => (isOnePart(text) ? text : `(${text})`)

function raised(text: string, before = ''): string {
  if (text === '∘') return '°'
  const shifted = superscriptText(text, { before, after: '' })
  return shifted === text && /[\p{L}\p{N}∞]/u.test(text) ? `^${grouped(text)}` : shifted
}

function lowered(text: string, before: string): string {
  const shifted = subscriptText(text, { before, after: '' })
  // In "x1", the digit can only be an index. After a sign such as "∫", it would be a factor.
  const isIndex = isOnePart(text) && !/[^\p{L}\p{M}\p{N}]$/u.test(before)
  return shifted === text && !isIndex ? `_${grouped(text)}` : shifted
}
