import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import {
  articlesPopulationSql,
  CANDIDATES_SQL,
  type NoteKind,
  notesPopulationSql,
  recipesPopulationSql,
} from './kindPredicates'
import { makeRead, type Read } from './makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'
import { hasFileSql } from './noteConditions'
import type { ThingRow } from './savedThings'
import { liveThingsOfKindSql, PLACE_PIN_POPULATION, THING_COLUMNS_SQL } from './thingsOfKind'
import { type PreviewThing, previewThingsRead } from './thingsOfNotes'

/** The "+" keeps SQLite going from the newest note on, so that it can stop at the limit. */
const POPULATIONS: Record<NoteKind, Sql> = {
  note: notesPopulationSql(Sql`i`),
  recipe: Sql`+i.id IN (${CANDIDATES_SQL.recipe}) AND ${recipesPopulationSql(Sql`i`)}`,
  article_paper: Sql`+i.id IN (${CANDIDATES_SQL.article_paper}) AND ${articlesPopulationSql(Sql`i`)}`,
}

export type RecentSave = NamedNote & {
  id: NoteId
  createdAt: string
  source: string
  hasRecording: number
  inArticles: number
  hasFile: number
}

export function recentSavesRead(kind: NoteKind, limit: number): Read<RecentSave> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)}, i.created_at AS createdAt, i.source,
      EXISTS (SELECT 1 FROM recordings r WHERE r.item_id = i.id AND r.deleted_at IS NULL)
        AS hasRecording,
      ${articlesPopulationSql(Sql`i`)} AS inArticles,
      ${hasFileSql(Sql`i.id`)} AS hasFile
    ${recentNotesSql(kind)}`,
    [limit],
  )
}

/** The things on the notes of the same recent saves. */
export function recentSaveThingsRead(kind: NoteKind, limit: number): Read<PreviewThing> {
  return previewThingsRead(Sql`(SELECT i.id ${recentNotesSql(kind)})`, [limit])
}

function recentNotesSql(kind: NoteKind): Sql {
  return Sql`FROM items i WHERE ${POPULATIONS[kind]} ORDER BY i.created_at DESC, i.id ASC LIMIT ?`
}

/** Those of a kind that changed last. */
export function recentThingsRead(kind: ThingKind, limit: number): Read<ThingRow> {
  return makeRead(Sql`SELECT ${THING_COLUMNS_SQL} ${recentThingsSql(liveThingsOfKindSql(kind))}`, [
    limit,
  ])
}

type RecentPlace = { id: string; name: string; formattedAddress: string | null }

export function recentPlacesRead(limit: number): Read<RecentPlace> {
  return makeRead(
    Sql`SELECT entities.id, entities.name, entities.formatted_address AS formattedAddress
    ${recentThingsSql(PLACE_PIN_POPULATION)}`,
    [limit],
  )
}

function recentThingsSql(condition: Sql): Sql {
  return Sql`FROM entities WHERE ${condition}
    ORDER BY entities.updated_at DESC, entities.id ASC LIMIT ?`
}
