export type ChipBox = { x: number; width: number }

type Scrolled = {
  /** Undefined while it isn't laid out. */
  chip: ChipBox | undefined
  width: number
  offset: number
  edgeInset: number
}

/** Where a row of chips has to scroll so that one of them is in view; null where it is. */
export function chipScrollTarget({ chip, width, offset, edgeInset }: Scrolled): number | null {
  if (!chip || width <= 0) return null
  const end = chip.x + chip.width
  if (end > offset + width - edgeInset) return Math.max(0, end - width + edgeInset)
  if (chip.x < offset + edgeInset) return Math.max(0, chip.x - edgeInset)
  return null
}
