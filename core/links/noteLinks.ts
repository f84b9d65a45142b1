import type { NoteId } from '../ids/recordId'
import { analysisOf } from '../note-text/reader'
import { withoutEscapes } from '../values/withoutEscapes'

const NOTE_LINK = 'fendles://note/'

export function noteAddress(noteId: NoteId): string {
  return NOTE_LINK + encodeURIComponent(noteId)
}

export function noteIdOfAddress(href: string): string | null {
  return href.startsWith(NOTE_LINK) ? withoutEscapes(href.slice(NOTE_LINK.length)) : null
}

export function linkedNoteIds(text: string): Set<string> {
  const ids = new Set<string>()
  const walk = (part: unknown): void => {
    if (typeof part !== 'object' || part === null) return
    if ('href' in part && typeof part.href === 'string') {
      const id = noteIdOfAddress(part.href)
      if (id) ids.add(id)
    }
    for (const inner of Object.values(part)) walk(inner)
  }
  walk(analysisOf(text).doc)
  return ids
}
