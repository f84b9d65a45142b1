import type { NoteOfThing } from '@fendles/client/reads/notesOfThing'
import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf, type LinkEnrichment } from '@fendles/core/links/enrichment'
import { urlHost } from '@fendles/core/links/webAddress'
import { factLine } from '@fendles/core/wording/factLine'
import type { Moment } from '../../base/dates/useMoment'
import { dayToken } from './thingDates'

/** A row that opens a note and says where it came from: "From example.org", "5 Mar". */
export type NoteOrigin = { noteId: NoteId; title: string; meta: string | null }

export function noteOrigin(note: NoteOfThing, moment: Moment): NoteOrigin {
  const meta = factLine([
    note.status === 'archived' && 'archived',
    dayToken(note.createdAt, moment),
  ])
  return { noteId: note.noteId, title: `From ${originOf(note)}`, meta }
}

const SOURCES = new Map([
  ['voice', 'a voice note'],
  ['import', 'an import'],
])

function originOf({ source, sourceUrl, enrichment }: NoteOfThing): string {
  const page: LinkEnrichment | null = enrichmentOf(enrichment)
  const site = typeof page?.siteName === 'string' ? page.siteName.trim() : ''
  return site || urlHost(sourceUrl) || (SOURCES.get(source) ?? 'a note you wrote')
}
