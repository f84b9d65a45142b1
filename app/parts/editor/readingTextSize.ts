/** In points, smallest first. */
const FONT_SIZES = { small: 15, default: 17, large: 19, larger: 21, largest: 24 }

export type ReadingTextSize = keyof typeof FONT_SIZES

export const READING_TEXT_SIZES = Object.keys(FONT_SIZES) as ReadingTextSize[]
const DEFAULT_READING_TEXT_SIZE = 'default'

export function parseReadingTextSize(text: string | null): ReadingTextSize {
  return READING_TEXT_SIZES.find((size) => size === text?.trim()) ?? DEFAULT_READING_TEXT_SIZE
}

export function readingTextScale(size: ReadingTextSize): number {
  return FONT_SIZES[size] / FONT_SIZES[DEFAULT_READING_TEXT_SIZE]
}

/** The size that is `steps` larger, or smaller if `steps` is negative. Null if there is none. */
export function readingTextSizeAt(size: ReadingTextSize, steps: number): ReadingTextSize | null {
  return READING_TEXT_SIZES[READING_TEXT_SIZES.indexOf(size) + steps] ?? null
}
