import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import type * as Y from 'yjs'

export function shownTitle(document: Y.Doc | null): string {
  return displayTitleOf({
    title: document?.getText('title').toString() ?? null,
    content: document?.getText('body').toString() ?? null,
    sourceUrl: null,
    enrichment: null,
    recordedMs: null,
  })
}
