export type ChipBox = { x: number; width: number }

type Scrolled = {
  /** Undefined until the chip has been laid out. */
  chip: ChipBox | undefined
  width: number
  offset: number
  edgeInset: number
}

/** The scroll position that brings a chip into view. Null if the chip is already visible or not laid out yet. */
export function chipScrollTarget({ chip, width, offset, edgeInset }: Scrolled): number | null {
  if (!chip || width <= 0) return null
  const end = chip.x + chip.width
  if (end > offset + width - edgeInset) return Math.max(0, end - width + edgeInset)
  if (chip.x < offset + edgeInset) return Math.max(0, chip.x - edgeInset)
  return null
}
