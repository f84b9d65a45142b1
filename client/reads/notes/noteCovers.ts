import { isInNoteSql } from '@fendles/core/files/fileInText'
import { Sql } from '@fendles/core/schema/sql'
import { wordList } from '@fendles/core/wording/wordList'
import type { NoteFile } from '../files/noteFiles'

type Cover = { kind: 'book' | 'movie_tv'; name: string; url: string }
type Photo = Pick<NoteFile, 'id' | 'noteId' | 'kind' | 'mime' | 'byteSize' | 'copyOf'>

/** As JSON for `noteCovers`: the note's covers or, if there are none, its first photo or video. Null without either. */
export function noteCoversSql(note: Sql): Sql {
  return Sql`ifnull(${coversSql(note)}, ${firstPhotoSql(note)})`
}

function firstPhotoSql(note: Sql): Sql {
  const filesSql = (table: Sql, copyOf: Sql) => Sql`SELECT id, item_id, kind, mime, byte_size,
    ${copyOf} AS copy_of, created_at FROM ${table}
    WHERE item_id = ${note}.id AND kind IN ('image', 'video')
      AND ${isInNoteSql(Sql`${table}.id`, Sql`${note}.id`)}`
  return Sql`(SELECT json_object('id', id, 'noteId', item_id, 'kind', kind, 'mime', mime,
      'byteSize', byte_size, 'copyOf', copy_of)
    FROM (${filesSql(Sql`attachments`, Sql`NULL`)} AND deleted_at IS NULL
      UNION ALL ${filesSql(Sql`files_to_send`, Sql`copy_of`)} AND belongs_to = 'attachment')
    ORDER BY created_at, id LIMIT 1)`
}

function coversSql(note: Sql): Sql {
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
  /** Only if there are no covers. */
  photo: Photo | null
  /** The description for screen readers. */
  label: string
}

export function noteCovers(json: string | null): NoteCovers | null {
  if (json === null) return null
  const found = JSON.parse(json) as Cover[] | Photo
  if (!Array.isArray(found)) {
    const label = found.kind === 'video' ? 'Shows a video' : 'Shows a photo'
    return { shown: [], photo: found, label }
  }
  const urls = new Set(found.map(({ url }) => url))
  // Two editions can have the same picture.
  const covers = found.filter(({ url }) => urls.delete(url))
  const shown = covers.slice(0, MAX_SHOWN)
  const hidden = covers.length - shown.length
  const more = hidden > 0 ? `, and ${hidden} more picture${hidden === 1 ? '' : 's'}` : ''
  return { shown, photo: null, label: `Shows ${wordList(shown.map(coverWording))}${more}` }
}

function coverWording({ kind, name }: Cover): string {
  const title = name.trim()
  if (kind === 'book') return title ? `the cover of ${title}` : 'a book cover'
  return title ? `the poster for ${title}` : 'a film poster'
}
