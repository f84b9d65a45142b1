import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { type AttributeMeta, parseAttributeMeta } from '@fendles/core/things/attributeMeta'
import { parseThingAttributes, type ThingAttributes } from '@fendles/core/things/thingAttributes'
import { projectThingState } from '@fendles/core/things/thingStates'
import { libraryJson } from './libraryEntries'

type ArticleNote = {
  noteId: NoteId
  /** Null until the server has read the page. */
  thingId: ThingId | null
  sourceUrl: string | null
  sourceStatus: string | null
  createdAt: string
  updatedAt: string
}

export type ArticleRow = ArticleNote & {
  thingName: string | null
  title: string | null
  content: string
  enrichment: string | null
  hasEnrichment: number
  state: string | null
  stateAt: string | null
  attributes: string | null
  attributeMeta: string | null
}

export type ArticleEntry = ArticleNote & {
  name: string
  enrichment: Record<string, unknown>
  hasEnrichment: boolean
  state: string | null
  stateAt: string | null
  attributes: ThingAttributes['article_paper']
  attributeMeta: AttributeMeta
  fendleRootIds: FendleId[]
}

export function articleNoteRows(
  rows: readonly ArticleRow[],
  rootIdsOfNotes: ReadonlyMap<string, readonly FendleId[]>,
): ArticleEntry[] {
  return rows.map((row) => {
    const { noteId, thingId, sourceUrl, sourceStatus, createdAt, updatedAt } = row
    return {
      noteId,
      thingId,
      name: row.thingName?.trim() || (row.title ?? row.content).trim(),
      sourceUrl,
      enrichment: libraryJson(row.enrichment),
      sourceStatus,
      hasEnrichment: row.hasEnrichment === 1,
      createdAt,
      updatedAt,
      ...projectThingState('article_paper', row.state, row.stateAt),
      attributes: parseThingAttributes('article_paper', libraryJson(row.attributes)),
      attributeMeta: parseAttributeMeta(libraryJson(row.attributeMeta)),
      fendleRootIds: [...(rootIdsOfNotes.get(noteId) ?? [])],
    }
  })
}
