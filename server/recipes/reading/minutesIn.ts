import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'

type KitchenTime = { kind: 'prep' | 'cook' | 'total'; minutes: number }

const LONGEST_LINE = 120

/** "Prep 10 min · Cook 1 h" or "40 minutes", as it stands under the name of a dish. */
export function minutesIn(text: string): KitchenTime[] {
  if (text.length > LONGEST_LINE) return []
  let last = 0
  return stepTimes(text).flatMap(({ start, end, seconds, upperSeconds }) => {
    const before = text.slice(last, start)
    last = end
    const kind = kindOf(before)
    return kind ? [{ kind, minutes: (upperSeconds ?? seconds) / 60 }] : []
  })
}

function kindOf(before: string): KitchenTime['kind'] | null {
  const [, prep, cook] =
    /(?:\b(prep\w*)|\b((?:cook|bak|roast)\w*))(?: time)?\W*$/i.exec(before) ?? []
  if (prep) return 'prep'
  if (cook) return 'cook'
  // Any other words are a sentence that happens to name a time.
  const isTotal = /(?:^|\b(?:total|ready|takes|time))(?:\s+(?:time|in|about))*\W*$/i.test(before)
  return isTotal ? 'total' : null
}
