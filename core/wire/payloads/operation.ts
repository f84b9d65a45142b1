import { z } from 'zod'
import {
  type FendleId,
  idSchema,
  type NoteId,
  noteIdSchema,
  type ThingId,
} from '../../ids/recordId'
import { knownMembershipSchema } from '../knownMembership'
import { noteTextExchangeRequestSchema } from '../noteTextExchange'
import { toldSchema } from '../othersWouldSee'
import { timestampSchema } from '../timestamp'

const unsentTextSchema = noteTextExchangeRequestSchema
  .pick({ title: true, knownMembership: true, keepsLines: true, stateVector: true })
  .extend({ noteId: noteIdSchema, update: z.base64() })

export type UnsentText = z.infer<typeof unsentTextSchema>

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
    // `words`, `lastWords`, `told` and `knownInvitations` are added when the operation is sent. Older apps send none of
    // them.
    /**
     * Text that the server doesn't have yet, of the notes that this operation creates, moves or
     * files. The server saves it together with the operation.
     */
    words: z.array(unsentTextSchema).optional(),
    /**
     * The same for the notes that this operation deletes. The server saves it before the operation. Not in `words`,
     * because older servers save those afterwards, which would restore the notes.
     */
    lastWords: z.array(unsentTextSchema).optional(),
    /**
     * Everyone who will see the changed note or fendle, as far as the app knows. The server doesn't show it to anybody
     * else. Also contains the ids of open invitations, because somebody may have accepted one since.
     */
    told: toldSchema,
    /** The highest revision in `open_invitations`. People whose invitation is newer don't see anything new either. */
    knownInvitations: z.int().nonnegative().optional(),
    knownMembership: knownMembershipSchema.optional(),
  }
}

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

/** For operations that are fully described by their entity and id. */
export const nothing = z.object({})
