import { z } from 'zod'
import {
  type FendleId,
  idSchema,
  type NoteId,
  noteIdSchema,
  type ThingId,
} from '../../ids/recordId'
import { noteTextExchangeRequestSchema } from '../noteTextExchange'
import { toldSchema } from '../othersWouldSee'
import { timestampSchema } from '../timestamp'

/** What a device wrote in a note and hasn't exchanged with the server yet. */
const unsentWordsSchema = noteTextExchangeRequestSchema
  .pick({ title: true, keepsLines: true, stateVector: true })
  .extend({ noteId: noteIdSchema, update: z.base64() })

export type UnsentWords = z.infer<typeof unsentWordsSchema>

type SubjectIds = {
  item: NoteId
  share_capture: NoteId
  item_category: NoteId
  item_entity: NoteId
  note_pair: NoteId
  correction: NoteId
  fendle_suggestion_decision: NoteId
  note_look: NoteId
  entity: ThingId
  entity_category: ThingId
  entity_kind: ThingId
  task_action: ThingId
  recipe_action: ThingId
  category: FendleId
}

type SubjectId<Entity> = Entity extends keyof SubjectIds ? SubjectIds[Entity] : string

function stampOf<Entity extends string>() {
  return {
    opId: idSchema,
    entityId: idSchema as z.ZodType<string> as z.ZodType<SubjectId<Entity>, SubjectId<Entity>>,
    clientUpdatedAt: timestampSchema,
    // Both are added when the operation leaves, and older apps send neither.
    /** The notes that the operation makes or moves get these words in the same step. */
    words: z.array(unsentWordsSchema).optional(),
    /** Who will see the note in its new place, as far as its writer was told. */
    told: toldSchema,
  }
}

/** An operation that writes a row or hands in a decision. */
export function upsertOf<const Entity extends string, Payload extends z.ZodType>(
  entity: Entity,
  payload: Payload,
) {
  return z.object({
    ...stampOf<Entity>(),
    entity: z.literal(entity),
    op: z.literal('upsert'),
    payload,
  })
}

export function deleteOf<const Entity extends string, Payload extends z.ZodType>(
  entity: Entity,
  payload: Payload,
) {
  return z.object({
    ...stampOf<Entity>(),
    entity: z.literal(entity),
    op: z.literal('delete'),
    payload,
  })
}

/** The payload of an operation that says everything by its entity and id. */
export const nothing = z.object({})
