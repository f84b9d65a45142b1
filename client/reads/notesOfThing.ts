import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { libraryIds } from './libraryEntries'
import { makeRead, type Read } from './makeRead'

type LinkedNote = {
  noteId: NoteId
  title: string | null
  content: string
  status: string
  source: string
  sourceUrl: string | null
  sourceStatus: string | null
  linkedBy: string | null
  linkedAt: string
  createdAt: string
  updatedAt: string
}

export type NoteOfThingRow = LinkedNote & {
  enrichment: string | null
  hasRecording: number
  /** A JSON list of ids. */
  fendleRootIds: string | null
  pendingAttachments: number
}

/** A note on the page of a thing. */
export type NoteOfThing = LinkedNote & {
  enrichment: Record<string, unknown> | null
  hasRecording: boolean
  fendleRootIds: FendleId[]
  hasPendingAttachment: boolean
}

export function notesOfThing(rows: readonly NoteOfThingRow[]): NoteOfThing[] {
  return rows.map(({ enrichment, hasRecording, fendleRootIds, pendingAttachments, ...note }) => ({
    ...note,
    enrichment: enrichmentOf(enrichment),
    hasRecording: hasRecording === 1,
    fendleRootIds: libraryIds(fendleRootIds),
    hasPendingAttachment: pendingAttachments > 0,
  }))
}

/** On how many notes a thing is. */
export function thingNoteCountRead(thingId: ThingId): Read<{ notes: number }> {
  return makeRead(
    `SELECT count(*) AS notes FROM item_entities ie JOIN items i ON i.id = ie.item_id
    WHERE ie.entity_id = ? AND ie.deleted_at IS NULL AND i.deleted_at IS NULL`,
    [thingId],
  )
}
