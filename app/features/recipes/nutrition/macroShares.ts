const MACROS = ['protein', 'carbs', 'fat'] as const

export type Macro = (typeof MACROS)[number]

export type MacroShare = {
  key: Macro
  grams: number
  /** The share of the calories, from 0 to 1. `start` is where it begins in a chart of all shares. */
  share: number
  start: number
  /** Rounded so that all percentages add up to 100. */
  percent: number
}

const KCAL_PER_GRAM: Record<Macro, number> = { protein: 4, carbs: 4, fat: 9 }

/** Null if the calories are zero or unknown. */
export function macroShares(grams: Readonly<Record<Macro, number>>): MacroShare[] | null {
  const energy = MACROS.map((key) => grams[key] * KCAL_PER_GRAM[key])
  const total = energy.reduce((sum, part) => sum + part, 0)
  if (!Number.isFinite(total) || total <= 0 || energy.some((part) => part < 0)) return null

  const shares = energy.map((part) => part / total)
  const rest = shares.map((share) => (share * 100) % 1)
  const missing = 100 - shares.reduce((sum, share) => sum + Math.floor(share * 100), 0)
  // The percentages that lost most by rounding down are rounded up.
  const roundedUp = MACROS.map((_, index) => index)
    .toSorted((a, b) => (rest[b] ?? 0) - (rest[a] ?? 0))
    .slice(0, missing)
  let start = 0
  return MACROS.map((key, index) => {
    const share = shares[index] ?? 0
    const percent = Math.floor(share * 100) + (roundedUp.includes(index) ? 1 : 0)
    const macro = { key, grams: grams[key], share, start, percent }
    start += share
    return macro
  })
}
