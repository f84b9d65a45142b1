import { z } from 'zod'

/** Reads a stored list as far as it can be read: elements that don't fit are left out. */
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
