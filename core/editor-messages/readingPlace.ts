import { z } from 'zod'

/**
 * Where somebody stopped reading a note. A scroll offset would lead elsewhere once the text size or the width of the
 * screen has changed.
 */
export const readingPlaceSchema = z.object({
  /** The first visible letter. It is found again after others have edited the text. */
  letter: z.record(z.string(), z.unknown()),
  /** The distance from the top of the page to this letter, in points. */
  top: z.number(),
})

export type ReadingPlace = z.infer<typeof readingPlaceSchema>
