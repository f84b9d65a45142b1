import { listUnder } from '../../values/listUnder'
import { type BoxLine, boxLinesOf, setChecklistBox } from './boxLine'

/**
 * `base` is the text that the editing started from, `stored` the text as it stands now and
 * `next` the edited one. Ticks that came into `stored` meanwhile are kept where the person
 * left the box alone. Lines are matched by their words, equal ones in order.
 */
export function keepTicksMadeElsewhere(texts: {
  base: string
  stored: string
  next: string
}): string {
  const { base, stored, next } = texts
  if (base === stored) return next
  const ticksBefore = ticksByWords(base)
  const ticksNow = ticksByWords(stored)
  const seen = new Map<string, number>()

  return wordedBoxLines(next).reduce((text, { words, ticked, boxAt }) => {
    const occurrence = seen.get(words) ?? 0
    seen.set(words, occurrence + 1)
    const before = ticksBefore.get(words)?.[occurrence]
    const now = ticksNow.get(words)?.[occurrence]
    const changedElsewhereOnly = now !== undefined && ticked === before && now !== before
    return changedElsewhereOnly ? setChecklistBox(text, boxAt, now) : text
  }, next)
}

function ticksByWords(text: string): Map<string, boolean[]> {
  const ticks = new Map<string, boolean[]>()
  for (const { words, ticked } of wordedBoxLines(text)) {
    listUnder(ticks, words, ticked)
  }
  return ticks
}

function wordedBoxLines(text: string): BoxLine[] {
  return boxLinesOf(text).filter(({ words }) => words !== '')
}
