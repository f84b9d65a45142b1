import { firstIndex } from '../../values/firstIndex'

const DIGITS = [...'0123456789abcdefghijklmnopqrstuvwxyz']
const MAX_KEY_LENGTH = 64

function checklistLineSortKey(index: number): string {
  return `line:${String(index).padStart(6, '0')}`
}

/**
 * A key that sorts strictly between two others, or null if there is none. An empty `lower` or a null `upper` means no
 * bound.
 */
export function checklistKeyBetween(lower: string, upper: string | null): string | null {
  if (upper !== null && lower >= upper) return null
  let prefix = ''
  // A bound is set to null when it no longer matters. For example, once `prefix` is "a", every
  // possible key sorts before the upper bound "b".
  let below: string | null = lower
  let above = upper

  while (prefix.length < MAX_KEY_LENGTH) {
    const index = prefix.length
    const low: string = below?.charAt(index) ?? ''
    const high = above?.charAt(index)
    if (high === '') return null

    const between = DIGITS.filter((digit) => digit > low && (high === undefined || digit < high))
    const roomy = between.filter((digit) => digit !== '0')
    const middle = roomy[Math.floor(roomy.length / 2)]
    if (middle !== undefined) return prefix + middle

    if (between.length > 0) {
      prefix += '0'
      below = null
      above = null
    } else if (low !== '') {
      prefix += low
      if (high !== undefined && low < high) above = null
    } else if (high !== undefined) {
      prefix += high
      below = null
    } else return null
  }
  return null
}

/**
 * Returns new sort keys for lines whose key is missing or out of order, and null for lines that
 * keep their key. If there is no room between two keys, all lines get new ones. `keys` are the
 * current keys, in the order of the lines.
 */
export function spaceSortKeys(keys: readonly (string | null)[]): (string | null)[] {
  const numbered = keys.map((_key, index) => checklistLineSortKey(index))
  if (keys.every((key) => key === null)) return numbered

  const kept = longestRisingRun(keys)
  const spaced: (string | null)[] = []
  let lower = ''
  for (const [index, key] of keys.entries()) {
    if (key !== null && kept.has(index)) {
      spaced.push(null)
      lower = key
      continue
    }
    const upper = keys.find((_key, next) => next > index && kept.has(next)) ?? null
    const fresh = checklistKeyBetween(lower, upper)
    if (fresh === null) return numbered
    spaced.push(fresh)
    lower = fresh
  }
  return spaced
}

/** The indices of the longest subsequence whose keys are already in order, so that as few keys as possible change. */
function longestRisingRun(keys: readonly (string | null)[]): Set<number> {
  type Run = { index: number; key: string; previous: Run | undefined }
  /**
   * The run of each length that ends with the smallest key. For example, `runs[1]` is "a b" rather
   * than "a c", because more keys can follow "b".
   */
  const runs: Run[] = []
  for (const [index, key] of keys.entries()) {
    if (key === null) continue
    const length = firstIndex(runs, (run) => run.key >= key)
    runs[length] = { index, key, previous: runs[length - 1] }
  }
  const kept = new Set<number>()
  for (let run = runs.at(-1); run; run = run.previous) kept.add(run.index)
  return kept
}
