import type { NoteTextChangeRow } from '@fendles/client/reads/notes/noteTextChanges'
import { isSameText } from '@fendles/client/writes/notes/changeWholeNote'
import { NOTE_TEXT_CHANGE_KINDS } from '@fendles/core/wire/noteTextChange'
import { ACTION } from '@fendles/core/wording/action'

type Kind = (typeof NOTE_TEXT_CHANGE_KINDS)[number]

const LINES: Record<Kind, { line: string; undo: string }> = {
  cleaned_up: { line: 'Cleaned up from the recording', undo: ACTION.undo },
  words_added: { line: 'Added the recording’s words', undo: ACTION.undo },
  rest_added: { line: 'Added the rest of the recording', undo: ACTION.undo },
  link_named: { line: 'Named the link after its page', undo: ACTION.undo },
  replaced_by_recording: {
    line: 'Replaced by the recording’s words after you saved it',
    undo: 'Put back',
  },
}

/** The automatic change that gave the note its current text. Null if there is none. */
export function noteTextChangeLine(changes: readonly NoteTextChangeRow[]) {
  for (const change of changes) {
    // A newer server may send kinds that this version doesn't know.
    const kind = NOTE_TEXT_CHANGE_KINDS.find((known) => known === change.kind)
    if (kind && isSameText(change.after, change.content)) return { change, ...LINES[kind] }
  }
  return null
}
