export type RecipeTimes = {
  totalMinutes?: number | null
  prepMinutes?: number | null
  cookMinutes?: number | null
}

export function recipeTimeMinutes({ totalMinutes, prepMinutes, cookMinutes }: RecipeTimes) {
  return validMinutes(totalMinutes) || validMinutes(prepMinutes) + validMinutes(cookMinutes) || null
}

function validMinutes(minutes: number | null | undefined): number {
  return minutes && Number.isFinite(minutes) && minutes > 0 ? minutes : 0
}
