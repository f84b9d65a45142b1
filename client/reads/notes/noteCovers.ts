import { Sql } from '@fendles/core/schema/sql'
import { wordList } from '@fendles/core/wording/wordList'

type Cover = { kind: 'book' | 'movie_tv'; name: string; url: string }

/** The note's covers as JSON, for `noteCovers`. Null if there are none. */
export function noteCoversSql(note: Sql): Sql {
  return Sql`(SELECT json_group_array(json_object('kind', kind, 'name', name, 'url', url)) FROM (
      SELECT cover.kind, cover.name, CASE WHEN json_valid(cover.attributes) THEN trim(json_extract(
        cover.attributes, iif(cover.kind = 'book', '$.coverUrl', '$.posterUrl'))) END AS url
      FROM item_entities cover_link JOIN entities cover ON cover.id = cover_link.entity_id
      WHERE cover_link.item_id = ${note}.id AND cover_link.deleted_at IS NULL
        AND cover.deleted_at IS NULL AND cover.kind IN ('book', 'movie_tv')
      ORDER BY cover.name, cover.id)
    WHERE url <> '' HAVING count(*) > 0)`
}

const MAX_SHOWN = 3

type NoteCovers = {
  shown: Cover[]
  /** The description for screen readers. */
  label: string
}

export function noteCovers(json: string | null): NoteCovers | null {
  if (json === null) return null
  const found = JSON.parse(json) as Cover[]
  const urls = new Set(found.map(({ url }) => url))
  // Two editions can have the same picture.
  const covers = found.filter(({ url }) => urls.delete(url))
  const shown = covers.slice(0, MAX_SHOWN)
  const hidden = covers.length - shown.length
  const more = hidden > 0 ? `, and ${hidden} more picture${hidden === 1 ? '' : 's'}` : ''
  return { shown, label: `Shows ${wordList(shown.map(coverWording))}${more}` }
}

function coverWording({ kind, name }: Cover): string {
  const title = name.trim()
  if (kind === 'book') return title ? `the cover of ${title}` : 'a book cover'
  return title ? `the poster for ${title}` : 'a film poster'
}
