import { foldName } from '@fendles/core/ids/textFolding'
import type { CarryEntry } from '@fendles/core/recipes/records/recordContents'

type Reason = NonNullable<CarryEntry['reason']>

/** Of all the words that two lines have. */
const ALIKE = 0.5
/** Of two that are about as much alike, nobody knows which is meant. */
const CLEARLY = 0.1
const MIN_SHARED_PART = 0.75

type Matches = {
  /** For each new line the id of the one that it was before, or null. */
  ids: (string | null)[]
  /** Why some of the lines before have no match. */
  reasons: Map<string, Reason>
}

/** Finds the lines of a recipe again after its source has changed. */
export function matchLines(
  before: readonly { id: string | null; text: string }[],
  after: readonly { text: string }[],
): Matches {
  const ids: (string | null)[] = after.map(() => null)
  const texts = after.map(({ text }) => foldName(text))
  const open = before.flatMap(({ id, text }) => (id ? [{ id, text: foldName(text) }] : []))
  const changed = open.filter(({ id, text }) => {
    const same = texts.findIndex((one, index) => one === text && ids[index] === null)
    if (same !== -1) ids[same] = id
    return same === -1
  })

  const reasons = new Map<string, Reason>()
  const words = texts.map((text) => new Set(text.split(' ')))
  for (const { id, text } of changed) {
    const own = new Set(text.split(' '))
    const free = words.flatMap((others, index) => {
      const shared = own.intersection(others).size
      // A better reading takes the amount off a name: "c. à soupe huile" is "huile".
      const isEnd = text.endsWith(` ${texts[index]}`)
      const likeness = Math.max(shared / (own.size + others.size - shared), isEnd ? ALIKE : 0)
      return ids[index] === null ? [{ index, likeness, isPart: shared / others.size }] : []
    })
    const [best, second] = free.toSorted((a, b) => b.likeness - a.likeness)
    const parts = free.filter(({ isPart }) => isPart >= MIN_SHARED_PART)
    if (parts.length > 1) reasons.set(id, 'step_split')
    else if (!best || best.likeness < ALIKE) reasons.set(id, 'line_gone')
    else if (second && best.likeness - second.likeness < CLEARLY) reasons.set(id, 'unclear')
    else ids[best.index] = id
  }
  return { ids, reasons }
}
