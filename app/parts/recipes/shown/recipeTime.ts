type Times = {
  totalMinutes?: number | null
  prepMinutes?: number | null
  cookMinutes?: number | null
}

/** How long a recipe takes, according to its source. */
export function recipeTimeMinutes({ totalMinutes, prepMinutes, cookMinutes }: Times) {
  return known(totalMinutes) || known(prepMinutes) + known(cookMinutes) || null
}

function known(minutes: number | null | undefined): number {
  return minutes && Number.isFinite(minutes) && minutes > 0 ? minutes : 0
}
