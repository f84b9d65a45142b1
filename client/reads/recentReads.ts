import type { NoteId } from '@fendles/core/ids/recordId'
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
const POPULATIONS: Record<NoteKind, string> = {
  note: notesPopulationSql('i'),
  recipe: `+i.id IN (${CANDIDATES_SQL.recipe}) AND ${recipesPopulationSql('i')}`,
  article_paper: `+i.id IN (${CANDIDATES_SQL.article_paper}) AND ${articlesPopulationSql('i')}`,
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
    `SELECT i.id, ${namingColumnsSql('i')}, i.created_at AS createdAt, i.source,
      EXISTS (SELECT 1 FROM recordings r WHERE r.item_id = i.id AND r.deleted_at IS NULL)
        AS hasRecording,
      ${articlesPopulationSql('i')} AS inArticles,
      ${hasFileSql('i.id')} AS hasFile
    ${recentNotesSql(kind)}`,
    [limit],
  )
}

/** The things on the notes of the same recent saves. */
export function recentSaveThingsRead(kind: NoteKind, limit: number): Read<PreviewThing> {
  return previewThingsRead(`(SELECT i.id ${recentNotesSql(kind)})`, [limit])
}

function recentNotesSql(kind: NoteKind): string {
  return `FROM items i WHERE ${POPULATIONS[kind]} ORDER BY i.created_at DESC, i.id ASC LIMIT ?`
}

/** Those of a kind that changed last. */
export function recentThingsRead(kind: ThingKind, limit: number): Read<ThingRow> {
  return makeRead(`SELECT ${THING_COLUMNS_SQL} ${recentThingsSql(liveThingsOfKindSql(kind))}`, [
    limit,
  ])
}

type RecentPlace = { id: string; name: string; formattedAddress: string | null }

export function recentPlacesRead(limit: number): Read<RecentPlace> {
  return makeRead(
    `SELECT entities.id, entities.name, entities.formatted_address AS formattedAddress
    ${recentThingsSql(PLACE_PIN_POPULATION)}`,
    [limit],
  )
}

function recentThingsSql(condition: string): string {
  return `FROM entities WHERE ${condition}
    ORDER BY entities.updated_at DESC, entities.id ASC LIMIT ?`
}
