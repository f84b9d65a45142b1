import { count, numberWording } from './count'
import { asSentence } from './typography'
import { wordList } from './wordList'

/**
 * Why a plan leaves notes where they are, by the keys the server uses. If two reasons have the same count, the
 * earlier one is named first.
 */
const STAY_REASONS: readonly (readonly [key: string, words: (n: number) => string])[] = [
  ['fits', (n) => `${numberWording(n)} ${n === 1 ? 'fits where it is' : 'fit where they are'}`],
  ['unsure', (n) => `${numberWording(n)} could go to more than one fendle`],
  ['alone', (n) => `${numberWording(n)} ${n === 1 ? 'has' : 'have'} nothing in common with others`],
  [
    'chosen',
    (n) => `${numberWording(n)} ${n === 1 ? 'is' : 'are'} where you put ${n === 1 ? 'it' : 'them'}`,
  ],
]

/** Sentences about a plan for a new set of fendles. */
export const newShapeProse = {
  homeDetail: (n: number) => asSentence(`The Librarian has planned ${count(n, 'change')}.`),
  homeDetailRest: (n: number) =>
    asSentence(`${count(n, 'change')} of the plan ${n === 1 ? 'is' : 'are'} still open.`),
  holds: (n: number) => asSentence(`Holds ${count(n, 'fendle')}.`),
  oldNote: 'An old fendle is only removed when it has no notes left.',

  unfiledStay: (n: number, unfile: boolean) =>
    asSentence(
      unfile
        ? `${n === 1 ? 'It leaves' : 'They leave'} the fendles ${n === 1 ? 'it is' : 'they are'} on now.`
        : `${n === 1 ? 'It stays' : 'They stay'} on the fendles ${n === 1 ? 'it is' : 'they are'} on now.`,
    ),
  goesOn: 'You can leave this page. This continues in the background.',
  isBack: 'Your notes are on the fendles they were on before.',
  isSetAside: 'This plan was set aside. Your fendles are as they were.',

  stay: (staying: number, total: number) =>
    asSentence(
      `${numberWording(staying)} of ${numberWording(total)} stay on this fendle; the rest go to the fendles under it.`,
    ),

  /** `notes` is how many notes the plan considered, if known. */
  moves(placed: number, notes?: number | null): string {
    if (!(placed > 0)) return 'No note moves onto a fendle.'
    const move =
      placed === 1
        ? 'moves onto these fendles and off the fendles it is on now'
        : 'move onto these fendles and off the fendles they are on now'
    const total = notes ?? Number.NaN
    if (Number.isFinite(total) && total > placed) {
      return asSentence(`${numberWording(placed)} of ${count(total, 'note')} ${move}.`)
    }
    const all = total === placed && placed > 1 ? 'All ' : ''
    return asSentence(`${all}${count(placed, 'note')} ${move}.`)
  },

  /** With `unfile`, notes outside the plan are taken off their fendles. */
  notesStay(stay: number, stayBecause: unknown, unfile: boolean): string {
    const head = stayingNotes(stay, unfile)
    const reasons = reasonsToStay(stayBecause)
    const [first] = reasons
    if (first === undefined) return asSentence(`${head}.`)
    if (reasons.length === 1 && first.n === stay && stay > 1) {
      return asSentence(`${head}: all ${first.words}.`)
    }
    return asSentence(`${head}: ${wordList(reasons.map((reason) => reason.words))}.`)
  },
}

function stayingNotes(stay: number, unfile: boolean): string {
  if (unfile)
    return `${count(stay, 'note')} ${stay === 1 ? 'gets' : 'get'} no fendle from this plan`
  return stay === 1
    ? '1 note stays where it is'
    : `${numberWording(stay)} notes stay where they are`
}

function reasonsToStay(stayBecause: unknown): { n: number; words: string }[] {
  const counts = new Map<string, unknown>(Object.entries(stayBecause ?? {}))
  return STAY_REASONS.flatMap(([key, words]) => {
    const value = counts.get(key)
    const n = typeof value === 'number' && Number.isFinite(value) ? Math.trunc(value) : 0
    return n > 0 ? [{ n, words: words(n) }] : []
  }).sort((a, b) => b.n - a.n)
}
