import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import type { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { checklistAnchorOf } from '@fendles/core/tasks/blockAnchor'
import { checklistBoxesByCharOf } from '@fendles/core/tasks/checklists/checklistBoxes'
import { lineCharsOf } from '@fendles/core/tasks/checklists/lineChars'
import { textLineAt } from '@fendles/core/tasks/checklists/textLines'
import { taskLineBox } from '@fendles/core/tasks/checklists/tickChecklistLines'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import type { RemoteTaskAction, TaskDocumentReceipt } from '@fendles/core/wire/taskReceipts'
import * as Y from 'yjs'
import type { AccountRows } from '../storage/accountRows'
import { task_receipts } from '../storage/serverTables'
import { changeWords, writeWords } from './noteWords'

type Note = StoredRow<typeof notes>

type Tick = {
  actionId: string
  taskIds: readonly string[]
  /** What the ticks change in the note's text. */
  edits: readonly TextEdit[]
  row: RowChanges<typeof notes>
}

type Box = TaskDocumentReceipt['boxes'][number]

/** What an update of a document without any change looks like. */
const NOTHING = Uint8Array.of(0, 0)

/**
 * Ticks boxes in a note's document. The receipt names their characters, by which a device tells
 * these ticks from its own. For one action it's the same for as long as anybody asks.
 */
export function tickBoxes(
  { rows, now }: { rows: AccountRows; now: string },
  note: Note,
  { actionId, taskIds, edits, row }: Tick,
): TaskDocumentReceipt {
  return changeWords(rows, note, {
    now,
    row,
    change(document) {
      const taskAt = tasksByBox(rows, note, { document, taskIds })
      const before = lineCharsOf(document.getText('body'))
      let update: Uint8Array = NOTHING
      document.once('update', (made: Uint8Array) => {
        update = made
      })
      writeWords(document, 'old-build', { title: [], body: edits })
      const after = lineCharsOf(document.getText('body'))

      const boxes: Box[] = []
      let moved = 0
      for (const { from, to, insert } of edits) {
        const taskId = taskAt.get(from)
        const oldCharacter = before.idAt(from)
        const newCharacter = after.idAt(from + moved)
        moved += insert.length - (to - from)
        if (!taskId || !oldCharacter || !newCharacter || to - from !== 1) continue
        const mark = note.content.slice(from, to)
        boxes.push({
          taskId,
          syntax: /[☐☑]/.test(mark) ? 'unicode' : 'markdown',
          before: mark,
          after: insert,
          originalLine: textLineAt(note.content, from).text,
          oldCharacter,
          newCharacter,
          leftNeighbor: before.idAt(from - 1),
          rightNeighbor: before.idAt(to),
        })
      }
      const receipt = { noteId: note.id, update: Buffer.from(update).toString('base64'), boxes }
      if (boxes.length > 0) {
        rows.save(task_receipts, {
          id: pairId(actionId, note.id),
          note_id: note.id,
          action_id: actionId,
          sequence: writtenByServer(document),
          receipt,
        })
      }
      return receipt
    },
  })
}

/** The actions whose ticks a device lacks, though it has the note. */
export function unknownTaskActions(
  rows: AccountRows,
  noteId: string,
  { known, stateVector }: { known: readonly string[]; stateVector: Map<number, number> },
): RemoteTaskAction[] {
  // A device without the note has no ticks of its own to tell apart.
  if (stateVector.size === 0) return []
  const seen = stateVector.get(SERVER_CLIENT_IDS['old-build']) ?? 0
  return rows
    .where(task_receipts, '"note_id" = ? AND "sequence" > ?', noteId, seen)
    .filter(({ action_id }) => !known.includes(action_id))
    .sort((a, b) => a.sequence - b.sequence)
    .map(({ action_id: actionId, sequence, receipt }) => ({
      actionId,
      sequence,
      receipt: JSON.parse(receipt),
    }))
}

/** Which task's box stands at which offset of the note's text. */
function tasksByBox(
  rows: AccountRows,
  note: Note,
  { document, taskIds }: { document: Y.Doc; taskIds: readonly string[] },
): Map<number, string> {
  const boxes = checklistBoxesByCharOf(note.content, document.getText('body'))
  const tasks = new Map<number, string>()
  for (const taskId of taskIds) {
    const link = rows.find(thingLinks, pairId(note.id, taskId))
    const anchor = link?.deleted_at === null ? anchorOf(link) : null
    if (!link || !anchor) continue
    const subtask = rows.find(things, taskId)?.parent_entity_id != null
    const boxAt = taskLineBox(note.content, { ...anchor, lineChar: link.line_char, subtask }, boxes)
    if (boxAt !== null) tasks.set(boxAt, taskId)
  }
  return tasks
}

function anchorOf(link: StoredRow<typeof thingLinks>) {
  return checklistAnchorOf({
    anchorStart: link.anchor_start,
    anchorEnd: link.anchor_end,
    anchorHash: link.anchor_hash,
    anchorText: link.anchor_text,
  })
}

function writtenByServer({ store }: Y.Doc): number {
  return Y.getState(store, SERVER_CLIENT_IDS['old-build'])
}
