import { compareTexts } from '../../values/compareTexts'
import { spend, type WorkBudget } from '../diff/workBudget'
import { boxIn, mergeLead, unticked } from './mergeLead'
import { type Change, changesWords, isRewritten, type Side, sideOf } from './wordChanges'
import { type CutLine, cutWords, isMark, isWorded, looseMarks, type Word } from './words'

/** The text from which both sides started, and their changed texts. */
export type ThreeTexts = { base: string; ours: string; theirs: string }

/** Returns null if the two sides' changes conflict. */
export function mergeWords({ base, ours, theirs }: ThreeTexts, budget: WorkBudget): string | null {
  if (ours === base || ours === theirs) return theirs
  if (theirs === base) return ours
  spend(budget, (base.length + ours.length + theirs.length) * 2)
  const cuts = { base: cutWords(base), ours: cutWords(ours), theirs: cutWords(theirs) }
  const words = cuts.base.words

  const us = sideOf(words, cuts.ours.words, budget)
  const them = sideOf(words, cuts.theirs.words, budget)
  const [box, ourBox, theirBox] = [cuts.base, cuts.ours, cuts.theirs].map((cut) =>
    boxIn(cut.opening),
  )
  // A tick or word that one side added probably doesn't fit a line that the other side rewrote.
  if (isRewritten(words, us) && (changesWords(words, them) || theirBox !== box)) return null
  if (isRewritten(words, them) && (changesWords(words, us) || ourBox !== box)) return null
  if (losesTick(cuts.base.opening, cuts.ours.opening, cuts.theirs.opening)) return null
  if (clash(us.changes, them.changes)) return null

  const merged = combine(words, us, them)
  const loose = Math.max(looseMarks(cuts.ours.words), looseMarks(cuts.theirs.words))
  if (!merged || looseMarks(merged) > loose) return null
  const opening = mergeLead(cuts.base.opening, cuts.ours.opening, cuts.theirs.opening)
  const isNewBreak = [cuts.ours, cuts.theirs].every((cut) => !leavesItem(cut))
  const isSplit = isNewBreak && leavesItem({ opening, words: merged })
  return merged.reduce((text, word) => {
    // If one side split a line and the other made it a list item, both halves become items.
    const marker = isSplit && PLAIN_BREAK.test(word.lead) ? unticked(opening) : ''
    return text + word.lead + marker + word.text
  }, opening)
}

const PLAIN_BREAK = /^(?:\r\n|\r|\n)$/

/** Whether a plain line comes directly below a list item. */
function leavesItem({ opening, words }: CutLine): boolean {
  let isItem = /^\s*[^\s#]/.test(opening)
  return words.some(({ lead }) => {
    if (isItem && PLAIN_BREAK.test(lead)) return true
    if (/[\r\n]/.test(lead)) isItem = /[^\s#]/.test(lead)
    return false
  })
}

function clash(ours: readonly Change[], theirs: readonly Change[]): boolean {
  let first = 0
  return theirs.some((their) => {
    while ((ours[first]?.to ?? Number.POSITIVE_INFINITY) < their.from) first++
    for (let i = first; i < ours.length; i++) {
      const our = ours[i]
      if (!our || our.from > their.to) break
      if (isClash(our, their)) return true
    }
    return false
  })
}

/**
 * Changes conflict if they replace some of the same words, or if both reword text directly next to each other. Two
 * deletions never conflict.
 */
function isClash(our: Change, their: Change): boolean {
  if (our.from === their.from && our.to === their.to && haveSameText(our.put, their.put))
    return false
  const from = Math.max(our.from, their.from)
  const to = Math.min(our.to, their.to)
  const isInside = from === to && [our, their].some((one) => one.from < from && from < one.to)
  if (from < to || isInside) return our.put.length > 0 || their.put.length > 0
  return [our, their].every((one) => one.from < one.to && one.put.some(isWorded))
}

function haveSameText(some: readonly Word[], others: readonly Word[]): boolean {
  return some.length === others.length && some.every(({ text }, i) => text === others[i]?.text)
}

/** A word of the result, and the side that wrote it if it is new. */
type MergedWord = Word & { by?: Side }

/** Returns null if the changes conflict. */
function combine(base: readonly Word[], us: Side, them: Side): Word[] | null {
  const merged: MergedWord[] = []
  const next = { us: 0, them: 0 }
  let removedTo = 0
  let lostBreak = ''
  // Whether an opening marker, such as "**", was added before a word that was removed. The next
  // word then follows the marker without a space.
  let hasOpened = false
  const write = (text: string, lead: string, by?: Side) => {
    const wordLead = lostBreak === '' || hasBreak(lead) ? lead : lostBreak
    const isFirst = merged.length === 0 || (hasOpened && !hasBreak(wordLead))
    merged.push({ text, lead: isFirst ? '' : wordLead, by })
    lostBreak = ''
    hasOpened = false
  }

  for (let position = 0; position <= base.length; position++) {
    const our = us.changes[next.us]?.from === position ? us.changes[next.us++] : undefined
    const their = them.changes[next.them]?.from === position ? them.changes[next.them++] : undefined
    const additions = orderAdditions([
      ...(our?.put.length ? [{ by: us, change: our }] : []),
      ...(their?.put.length ? [{ by: them, change: their }] : []),
    ])
    if (!additions) return null

    const baseLead = position === 0 ? undefined : base[position]?.lead
    const leads = [us.leads[position], them.leads[position]] as const
    // If one side changed white space where the other added words, the change is made either before or after those
    // words, not in both places.
    const otherLead = our?.put.length ? leads[1] : leads[0]
    let changedLead = additions.length === 1 && otherLead !== baseLead ? otherLead : undefined
    let after: string | undefined
    for (const { by, change } of additions) {
      let lead = change.lead === '' ? '' : (after ?? change.lead)
      if (changedLead === '' || (changedLead !== undefined && lead === baseLead)) {
        lead = changedLead
        changedLead = undefined
      }
      for (const [index, word] of change.put.entries()) {
        write(word.text, index === 0 ? (lead ?? '') : word.lead, by)
      }
      after = change.after
    }

    const word = base[position]
    if (!word) break
    if (losesTick(baseLead, ...leads)) return null
    const lead = changedLead ?? after ?? mergeLead(baseLead, ...leads)
    removedTo = Math.max(removedTo, our?.to ?? 0, their?.to ?? 0)
    if (position >= removedTo) {
      write(word.text, lead)
      continue
    }
    if (hasBreak(lead) && !hasBreak(word.lead)) lostBreak = lead
    const last = additions.at(-1)
    if (last) hasOpened = orderOf(last.change) === OPENS
  }
  return merged.some((word, index) => joinsWords(merged[index - 1], word)) ? null : merged
}

function hasBreak(lead: string): boolean {
  return /[\r\n]/.test(lead)
}

/** Whether words written by different sides would run together. */
function joinsWords(last: MergedWord | undefined, word: MergedWord): boolean {
  if (!last?.by || !word.by || last.by === word.by) return false
  return word.lead === '' && isWorded(last) && isWorded(word)
}

/** Whether one side ticked or unticked an item that the other turned into plain text. */
function losesTick(...leads: (string | undefined)[]): boolean {
  const boxes = leads.map(boxIn)
  return boxes[0] !== '' && new Set(boxes).size === 3 && boxes.includes('')
}

type Addition = { by: Side; change: Change }

/** Orders what both sides added in the same place; null if the additions are two versions of the same text. */
function orderAdditions(additions: Addition[]): Addition[] | null {
  const [one, other] = additions
  if (!one || !other) return additions
  const texts = [one, other].map(({ change }) => change.put.map(({ text }) => text))
  const [oneTexts = [], otherTexts = []] = texts
  if (startsOrEndsWith(oneTexts, otherTexts)) return [one]
  if (startsOrEndsWith(otherTexts, oneTexts)) return [other]
  const words = new Set(one.change.put.filter(isWorded).map(({ text }) => text))
  if (other.change.put.some(({ text }) => words.has(text))) return null
  const order = orderOf(one.change) - orderOf(other.change)
  // Markers have no effect inside code, so code opens last.
  const isCode = (texts: readonly string[]) => texts.some((text) => text.startsWith('`'))
  const byText =
    Number(isCode(oneTexts)) - Number(isCode(otherTexts)) ||
    compareTexts(oneTexts.join(' '), otherTexts.join(' '))
  // Closing markers have the reverse order of opening markers.
  const tieBreak = orderOf(one.change) === CLOSES ? -byText : byText
  return (order || tieBreak) < 0 ? [one, other] : [other, one]
}

const CLOSES = 0
const OPENS = 2

/** The order of additions in the same place: closing markers, new words, opening markers, then replaced words. */
function orderOf({ from, to, put, after }: Change): number {
  if (from < to) return OPENS + 1
  const isFormat = put.every(isMark)
  if (isFormat && after === '') return OPENS
  return isFormat ? CLOSES : 1
}

function startsOrEndsWith(words: readonly string[], others: readonly string[]): boolean {
  const isAt = (start: number) => start >= 0 && others.every((word, i) => word === words[start + i])
  return isAt(0) || isAt(words.length - others.length)
}
