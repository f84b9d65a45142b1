import type { z } from 'zod'

/** For a request that changes some of the fields, but at least one. */
export function someFieldsOf<Shape extends z.ZodRawShape>(schema: z.ZodObject<Shape>) {
  return schema
    .partial()
    .refine(
      (fields) => Object.values(fields).some((value) => value !== undefined),
      `provide at least one of: ${Object.keys(schema.shape).join(', ')}`,
    )
}
