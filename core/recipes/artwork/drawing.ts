import { z } from 'zod'

export const drawingKindSchema = z.enum(['ingredient', 'equipment'])

export type DrawingKind = z.infer<typeof drawingKindSchema>

const ID_START: Record<DrawingKind, string> = { ingredient: 'food-', equipment: 'equipment-' }

/** A small picture of an ingredient or tool, which the server draws. */
const drawingSchema = z
  .strictObject({
    id: z.string().regex(/^(food|equipment)(-[a-z0-9]+)+$/),
    sha256: z.string().regex(/^[0-9a-f]{64}$/),
    path: z.string(),
    width: z.literal(144),
    height: z.literal(144),
  })
  .refine(({ id, sha256, path }) => path === `/v1/recipe-art/images/${id}/${sha256}.webp`, {
    message: 'The drawing path must name its exact reviewed file.',
  })

export type Drawing = z.infer<typeof drawingSchema>

export function drawingSchemaOf(kind: DrawingKind) {
  return drawingSchema.refine(({ id }) => id.startsWith(ID_START[kind]))
}
