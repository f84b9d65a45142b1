import { isOrphaned, type KeptText } from '@fendles/client/note-text/keptText'
import { isBlank } from '@fendles/core/ids/textFolding'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import { failure } from '@fendles/core/wording/failure'

export const KEPT_TEXT_ACTIONS = { keep: 'Keep as my own note', discard: 'Discard' }

const PREVIEW_LENGTH = 80

function keptTextPreview({ title, body }: Pick<KeptText, 'title' | 'body'>): string {
  const text = markdownToPreviewText(body) || title.trim()
  return text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH).trimEnd()}…` : text
}

/** Shown on the page of a note that the person can see again. */
export function keptInNoteLine(text: Pick<KeptText, 'title' | 'body'>): string {
  const what = isOnlyTicks(text.body) ? 'ticks' : 'words'
  return `Your ${what} that aren’t in this note: “${keptTextPreview(text)}”`
}

/** Shown on Home until the person has decided. Ignores ticks, because they mean little without their note. */
export function keptOnHomeLine(texts: readonly KeptText[]): string | null {
  const typed = texts.find((text) => isOrphaned(text) && !isOnlyTicks(text.body))
  return typed ? failure({ verb: 'send', object: `“${keptTextPreview(typed)}”` }) : null
}

/** When somebody ticks a line, the whole line is kept, although its words may still be in the note. */
function isOnlyTicks(body: string): boolean {
  const lines = body.split('\n').filter((line) => !isBlank(line))
  return lines.length > 0 && lines.every((line) => boxLinesOf(line)[0]?.ticked)
}

/** Null if the note has no title, or if `keptTextPreview` already shows the title. */
export function keptTextNoteTitle({
  title,
  body,
}: Pick<KeptText, 'title' | 'body'>): string | null {
  return (body.trim() && title.trim()) || null
}

/** Stays true if the person can edit the note again later. */
export function whyKeptWording(text: Pick<KeptText, 'reason' | 'title' | 'body'>): string {
  const title = keptTextNoteTitle(text)
  const note = title ? `“${title}”` : 'a shared note'
  const did = `You ${isOnlyTicks(text.body) ? 'ticked' : 'typed'} this in ${note}`
  switch (text.reason) {
    case 'read_only':
      return `${did}, but by then you could only read it.`
    case 'sharing_paused':
      return `${did}, but its sharing was paused.`
    case 'note_lost':
      return `The server has lost data, so you can’t open ${note}. It may come back when its owner opens the app or shares it again.`
    case 'server_restored':
      return `${did}, but the server has lost that part of the note.`
    default:
      return `${did}, but by then its sharing had changed.`
  }
}
