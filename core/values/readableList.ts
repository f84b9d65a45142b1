// Nothing uses this yet.

import { z } from 'zod'

/** Parses a stored list and skips elements that don't match the schema. */
export function readableList<Item extends z.ZodType>(item: Item) {
  return z
    .unknown()
    .optional()
    .transform((input): z.output<Item>[] => {
      if (!Array.isArray(input)) return []
      return input.flatMap((element) => {
        const read = item.safeParse(element)
        return read.success ? [read.data] : []
      })
    })
}
