import type { NoteId } from '@fendles/core/ids/recordId'
import { plainText } from '@fendles/core/note-text/plainText'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { isLiveNoteSql } from '../notes/noteConditions'
import { type ListedThing, NOT_YET_SAVED, NOTE_FENDLES_SQL } from '../things/thingLists'

type FoundRecipe = {
  id: string
  noteId: NoteId
  saidAs: string | null
  title: string | null
  noteTitle: string | null
  status: string
  picture: string | null
  createdAt: string
  updatedAt: string
  fendles: string
}

/** Recipes that were found in notes, but are still being read or couldn't be read. In no particular order. */
export function unparsedRecipesRead(): Read<FoundRecipe> {
  return makeRead(
    Sql`SELECT found.id, found.item_id AS noteId, found.said_as AS saidAs, found.status,
      i.title AS noteTitle,
      iif(json_valid(found.match), found.match ->> '$.title', NULL) AS title,
      (SELECT media.value ->> '$.url' FROM note_sources source, json_each(source.media) media
        WHERE source.item_id = i.id AND source.deleted_at IS NULL
          AND media.value ->> '$.type' IN ('image', 'poster')
          AND media.value ->> '$.status' = 'stored' LIMIT 1) AS picture,
      found.created_at AS createdAt, found.updated_at AS updatedAt, ${NOTE_FENDLES_SQL} AS fendles
    FROM named_things found JOIN items i ON i.id = found.item_id AND ${isLiveNoteSql(Sql`i`)}
    WHERE found.kind = 'recipe' AND found.status IN ('looking', 'none')
      AND found.entity_id IS NULL AND found.verdict IS NOT 'removed' AND found.deleted_at IS NULL`,
  )
}

export function unparsedRecipes(found: readonly FoundRecipe[]): ListedThing[] {
  return found.map(({ saidAs, title, noteTitle, status, picture, fendles, ...recipe }) => ({
    ...NOT_YET_SAVED,
    ...recipe,
    hasReadingFailed: status === 'none',
    name: plainText(saidAs ?? '').trim() || title?.trim() || noteTitle?.trim() || '',
    kind: 'recipe',
    attributes: JSON.stringify(picture === null ? {} : { imageUrl: picture }),
    fendles: JSON.parse(fendles),
  }))
}
