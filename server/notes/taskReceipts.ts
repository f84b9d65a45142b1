import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { writeTexts } from '@fendles/core/note-document/writeTexts'
import type { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorOfLink } from '@fendles/core/tasks/blockAnchor'
import { changedOffsets } from '@fendles/core/tasks/checklists/changedBoxes'
import { checklistBoxesByCharOf } from '@fendles/core/tasks/checklists/checklistBoxes'
import { lineCharsOf } from '@fendles/core/tasks/checklists/lineChars'
import { textLineAt } from '@fendles/core/tasks/checklists/textLines'
import {
  type TaskLine,
  taskLineBox,
  tickChecklistLines,
} from '@fendles/core/tasks/checklists/tickChecklistLines'
import type { RemoteTaskAction, TaskDocumentReceipt } from '@fendles/core/wire/taskReceipts'
import * as Y from 'yjs'
import type { AccountRows } from '../storage/accountRows'
import { task_receipts } from '../storage/serverTables'
import { changeNoteText, type Note } from './changeNoteText'
import { EMPTY_UPDATE } from './openDocuments'

type Ticks = {
  actionId: string
  taskIds: readonly ThingId[]
  /** The note's text on the device before and after the tick. */
  seen?: { before: string; after: string }
  row?: RowChanges<typeof notes>
}

type Box = TaskDocumentReceipt['boxes'][number]

/**
 * Updates the checkboxes in a note's text to the current state of the tasks. Returns a receipt with the changes.
 * Receipts are also stored, because a device must confirm them before it gets the note's new text.
 */
export function tickBoxes(
  { rows, now }: { rows: AccountRows; now: string },
  note: Note,
  { actionId, taskIds, seen, row }: Ticks,
): TaskDocumentReceipt {
  return changeNoteText(rows, note, {
    now,
    row,
    change(document) {
      const boxesByChar = checklistBoxesByCharOf(note.content, document.getText('body'))
      const lines = linesOfTasks(rows, note.id, taskIds)
      // If the note was edited elsewhere in the meantime, `seen.after` isn't used, because it could bring back deleted
      // words.
      const isAsSeen = seen?.before === note.content && changedOffsets(seen.before, seen.after)
      const ticked = tickChecklistLines(isAsSeen ? seen.after : note.content, lines, boxesByChar)
      const edits = [...(changedOffsets(note.content, ticked) ?? [])].map((from) => ({
        from,
        to: from + 1,
        insert: ticked.charAt(from),
      }))
      const taskAt = new Map(
        lines.map((line) => [taskLineBox(note.content, line, boxesByChar), line.taskId]),
      )

      const before = lineCharsOf(document.getText('body'))
      let update: Uint8Array = EMPTY_UPDATE
      const onUpdate = (made: Uint8Array) => {
        update = made
      }
      document.on('update', onUpdate)
      writeTexts(document, 'old-build', { title: [], body: edits })
      document.off('update', onUpdate)
      const after = lineCharsOf(document.getText('body'))

      const boxes = edits.flatMap(({ from, to, insert }): Box[] => {
        const taskId = taskAt.get(from)
        const oldCharacter = before.idAt(from)
        const newCharacter = after.idAt(from)
        if (!taskId || !oldCharacter || !newCharacter) return []
        const mark = note.content.slice(from, to)
        return [
          {
            taskId,
            syntax: /[☐☑]/.test(mark) ? 'unicode' : 'markdown',
            before: mark,
            after: insert,
            originalLine: textLineAt(note.content, from).text,
            oldCharacter,
            newCharacter,
            leftNeighbor: before.idAt(from - 1),
            rightNeighbor: before.idAt(to),
          },
        ]
      })
      const receipt = { noteId: note.id, update: Buffer.from(update).toString('base64'), boxes }
      if (boxes.length > 0) {
        rows.save(task_receipts, {
          id: pairId(actionId, note.id),
          note_id: note.id,
          action_id: actionId,
          sequence: serverSequence(document),
          receipt,
        })
      }
      return receipt
    },
  })
}

/** The ticks made by other devices or the server that a device must confirm before it gets the note's new text. */
export function unknownTaskActions(
  rows: AccountRows,
  noteId: NoteId,
  { known, stateVector }: { known: readonly string[]; stateVector: Map<number, number> },
): RemoteTaskAction[] {
  // A device without the note gets the ticks with the note's text.
  if (stateVector.size === 0) return []
  const lastReceived = stateVector.get(SERVER_CLIENT_IDS['old-build']) ?? 0
  return rows
    .where(task_receipts, Sql`"note_id" = ? AND "sequence" > ?`, noteId, lastReceived)
    .filter(({ action_id }) => !known.includes(action_id))
    .sort((a, b) => a.sequence - b.sequence)
    .map(({ action_id: actionId, sequence, receipt }) => ({
      actionId,
      sequence,
      receipt: JSON.parse(receipt),
    }))
}

function linesOfTasks(
  rows: AccountRows,
  noteId: NoteId,
  taskIds: readonly ThingId[],
): (TaskLine & { taskId: ThingId })[] {
  const linkIds = taskIds.map((taskId) => pairId(noteId, taskId))
  const links = new Map(rows.findAll(thingLinks, linkIds).map((link) => [link.entity_id, link]))
  return rows.findAll(things, taskIds).flatMap((task) => {
    const taskId = task.id
    const link = links.get(taskId)
    const anchor = link?.deleted_at === null ? anchorOfLink(link) : null
    if (!link || !anchor) return []
    const state = task.state === 'done' ? 'done' : 'open'
    const subtask = task.parent_entity_id !== null
    return [{ ...anchor, taskId, lineChar: link.line_char, state, subtask }]
  })
}

function serverSequence({ store }: Y.Doc): number {
  return Y.getState(store, SERVER_CLIENT_IDS['old-build'])
}
