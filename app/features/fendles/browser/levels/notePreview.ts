import type { FendlePreviewNote } from '@fendles/client/reads/fendles/fendlePreview'
import { noteCovers } from '@fendles/client/reads/notes/noteCovers'
import { capturedToken } from '@fendles/core/dates/dayWording'
import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { urlHost } from '@fendles/core/links/webAddress'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { type Kind, kindPigments } from '@fendles/design/kinds'

type NotePreview = {
  noteId: NoteId
  title: string
  /** Shown as an icon before the title, unless there is a cover. */
  kind: Kind
  /** The site that the note was saved from, or otherwise its date. */
  meta: string
  /** The cover of a book or film that the note mentions. */
  cover: string | undefined
}

/** If a note contains several kinds of things, the first one in this list is used. */
const KINDS = Object.keys(kindPigments) as Kind[]

export function notePreview(note: FendlePreviewNote, now: Date, zone: string): NotePreview {
  const { id, sourceUrl, createdAt } = note
  const enrichment = enrichmentOf(note.enrichment)
  const kindsInNote = new Set(note.kinds?.split(','))
  const site = enrichment?.siteName
  const siteName = typeof site === 'string' && site.trim() !== '' ? site.trim() : urlHost(sourceUrl)
  return {
    noteId: id,
    title: displayTitleOf(note),
    kind: KINDS.find((kind) => kindsInNote.has(kind)) ?? (sourceUrl ? 'link' : 'note'),
    cover: noteCovers(note.covers)?.shown[0]?.url,
    meta: siteName ?? startWithCapital(capturedToken(createdAt, now, zone) ?? ''),
  }
}
