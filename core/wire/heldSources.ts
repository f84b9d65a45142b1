import { z } from 'zod'

const offset = z.int().nonnegative()
const range = z.object({ start: offset, end: offset })

/** Identifies a version of a text. Devices send these values back as they received them. */
const position = {
  ref: z.string(),
  fieldRevision: z.union([z.string(), z.number()]),
  format: z.string(),
}

const passage = {
  /** Describes the source, for example with its title and site. */
  descriptor: z.record(z.string(), z.unknown()).nullable(),
  blocks: z.array(z.object({ id: z.string(), kind: z.string(), text: z.string(), ...range.shape })),
  maps: z.unknown(),
  hasBefore: z.boolean(),
  hasAfter: z.boolean(),
}

export const openHeldSourceRequestSchema = z.object({ sourceLocator: z.unknown() })

/** The result of opening a search match in the text of a note's page, file or recording. */
export const heldSourceOpenOutcomeSchema = z.discriminatedUnion('outcome', [
  z.object({
    outcome: z.enum(['text', 'media']),
    destination: z.object({ ...position, range }),
    ...passage,
  }),
  z.object({
    outcome: z.enum([
      'note',
      'source_changed',
      'source_unavailable',
      'not_found',
      'invalid_destination',
    ]),
  }),
])

export type HeldSourceOpenOutcome = z.infer<typeof heldSourceOpenOutcomeSchema>

export const readHeldSourceRequestSchema = z.object({
  ...position,
  view: z.literal('canonical'),
  around: range,
  /** How many more blocks to load on each side. */
  before: offset,
  after: offset,
})

export type ReadHeldSourceRequest = z.infer<typeof readHeldSourceRequestSchema>

export const heldSourceReadResponseSchema = z.object({
  ...passage,
  hasBefore: z.boolean().optional(),
  hasAfter: z.boolean().optional(),
})

export type HeldSourcePassage = z.infer<typeof heldSourceReadResponseSchema>
