import { isoNow, sixDigitTime } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { repairMergedText } from '@fendles/core/note-document/mergeSentText'
import { repairMergedLines } from '@fendles/core/note-document/repairMergedLines'
import { notes } from '@fendles/core/schema/notes'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { differsOnlyInTicks } from '@fendles/core/tasks/checklists/checklistBoxes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type {
  NoteTextExchangeAnswer,
  NoteTextExchangeRequest,
} from '@fendles/core/wire/noteTextExchange'
import type { SharingRole } from '@fendles/core/wire/sharing'
import * as Y from 'yjs'
import { restoreEditedNote } from '../operations/noteDeletion'
import { noteRights } from '../sharing/rights'
import { isSharedNote } from '../sharing/seenByOthers'
import { keepPrivate } from '../sharing/takenOffNotes'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { changeNoteText, DIFF_BUDGET, type Note, type Texts, textsOf } from './changeNoteText'
import { applyDeviceUpdate, EarlierUpdatesNeededError, UpdateRefusedError } from './deviceUpdate'
import { mergeTitles } from './mergeTitles'
import { recordWriter } from './noteWriters'
import { unknownTaskActions } from './taskReceipts'
import { updateChecklistTasks } from './updateChecklistTasks'
import type { ShortenedUpdate } from './withoutKnownChanges'

/** How long updating the tasks of restored lines may block other requests. */
const MAX_CHECKLIST_UPDATE_MS = 500

type Request = Omit<NoteTextExchangeRequest, 'deviceId' | 'knownTaskActions'> &
  Partial<Pick<NoteTextExchangeRequest, 'knownTaskActions'>> &
  Pick<ShortenedUpdate, 'sentUpTo'>

type ExchangeOptions = {
  row?: RowChanges<typeof notes>
  isNew?: boolean
  /** New text then doesn't restore a deleted note. */
  staysDeleted?: boolean
}

/** Adds what a device wrote to a note's text, and returns what the device is missing. */
export function exchangeText(
  db: Database,
  { userId, noteId }: { userId: AccountId; noteId: NoteId },
  request: Request,
  { row, isNew, staysDeleted }: ExchangeOptions = {},
): NoteTextExchangeAnswer {
  const now = isoNow()
  const titleWrittenAt = titleTimeOf(request, now)

  function exchange(): NoteTextExchangeAnswer {
    const rights = noteRights(db, userId, noteId)
    const rows = accountRows(db, rights?.ownerId ?? userId)
    const note = rights && rows.find(notes, noteId)
    if (!note) return refusedWithoutAccess(rows, noteId)
    if (note.deleted_at !== null && !request.update)
      return refused('note_deleted', 'This note was deleted.')
    const deviceVector = Buffer.from(request.stateVector, 'base64')
    const seen = readStateVector(deviceVector)
    const known = request.knownTaskActions
    // Only the owner has a note's tasks.
    const actions =
      rights.role === 'owner' && known
        ? unknownTaskActions(rows, noteId, { known, stateVector: seen })
        : []
    if (actions.length > 0) return { kind: 'task_actions', actions }
    const answerFrom = (document: Y.Doc): NoteTextExchangeAnswer => ({
      kind: 'ok',
      stateVector: base64(Y.encodeStateVector(document)),
      update: base64(Y.encodeStateAsUpdate(document, deviceVector)),
    })

    const { answer, hasNewText, restoresLines } = changeNoteText(rows, note, {
      now,
      changedAt: pastTime(request.typedAt ?? now, now),
      titleWrittenAt,
      row,
      change(document, storedTitleAt) {
        const isTitleOlder = titleWrittenAt !== undefined && titleWrittenAt < (storedTitleAt ?? '')
        const sent = { userId, role: rights.role, request, seen, isNew, isTitleOlder }
        const merged = mergeRequest(document, sent, { rows, note, now })
        return { answer: answerFrom(document), ...merged }
      },
    })
    // Links the restored lines to their tasks. The device that had deleted the lines will delete
    // their tasks too, and the server then uses these links to restore the tasks.
    if (restoresLines) updateChecklistTasks(rows, noteId, { now, maxMs: MAX_CHECKLIST_UPDATE_MS })
    if (!hasNewText || staysDeleted) return answer
    restoreEditedNote({ rows, now, madeAt: now }, noteId)
    return changeNoteText(rows, rows.find(notes, noteId) ?? note, { now, change: answerFrom })
  }

  try {
    return transaction(db, exchange)
  } catch (error) {
    if (error instanceof EarlierUpdatesNeededError) return { kind: 'needs_earlier_updates' }
    if (error instanceof UpdateRefusedError) return refused(error.code, error.message)
    throw error
  }
}

type SentText = {
  userId: AccountId
  role: SharingRole
  request: Request
  /** What the device knows of the document. */
  seen: Map<number, number>
  isNew: boolean | undefined
  isTitleOlder: boolean
}

/**
 * Merges the text that a device sent into the document, and repairs lines in which several people wrote.
 * `hasNewText` is only set for a deleted note, which must then be restored.
 */
function mergeRequest(
  document: Y.Doc,
  { userId, role, request, seen, isNew, isTitleOlder }: SentText,
  { rows, note, now }: { rows: AccountRows; note: Note; now: string },
): { hasNewText: boolean; restoresLines: boolean } {
  const noteId = note.id
  const title = document.getText('title').toString()
  // Only needed for deleted notes, and reading a long text is slow.
  const before = note.deleted_at === null ? null : textsOf(document)
  const { deletedCount, sentUpTo, returnsLostText } = request
  const update = request.update && Buffer.from(request.update, 'base64')
  const change = update
    ? applyDeviceUpdate(document, { update, seen, sentUpTo, deletedCount, isNew })
    : null
  if (!change) return { hasNewText: false, restoresLines: false }
  if (role === 'reader') throw new UpdateRefusedError('read_only', 'You can only read this note.')
  const isOwner = role === 'owner'
  const { knownMembership } = request
  if (isOwner && knownMembership) keepPrivate(rows, { noteId, knownMembership, now })
  const isShared = !isOwner || isSharedNote(rows.db, noteId)
  if (isShared) {
    recordWriter({ rows, now }, { noteId, userId, document, change, returnsLostText })
  }

  if (request.title) {
    // The row is updated later than the document. If their titles differ, a person has edited
    // the AI model's title, even if `title_source` is still "llm".
    const isByModel = note.title_source === 'llm' && note.title === title
    const sides = { stored: title, change: request.title, isByModel, isOlder: isTitleOlder }
    mergeTitles(document, sides)
  }

  const restoresLines = change.merge.edits.length > 0
  // Restored lines are matched with their tasks by name, so the tasks need the latest names first.
  if (restoresLines) updateChecklistTasks(rows, noteId, { now, maxMs: MAX_CHECKLIST_UPDATE_MS })
  const body = document.getText('body')
  repairMergedText(document, change.merge)
  // With `keepsLines`, the device repairs them itself.
  if (!request.keepsLines) repairMergedLines(body, change.sent, seen)
  return {
    hasNewText: before !== null && addsText(before, textsOf(document)),
    restoresLines,
  }
}

/** When the title was written. Undefined if that isn't known. */
function titleTimeOf({ title }: Pick<NoteTextExchangeRequest, 'title'>, now: string) {
  // The person typed it just now, so the device's clock isn't needed. It may be wrong.
  if (title?.hasWaited === false) return now
  return title?.writtenAt && pastTime(title.writtenAt, now)
}

/** Converts a device's time to the stored format. If the device's clock is ahead, returns `now`. */
function pastTime(time: string, now: string): string {
  const stored = sixDigitTime(time)
  return stored < now ? stored : now
}

/** New text restores a deleted note, but ticks and deletions don't. */
function addsText(before: Texts, after: Texts): boolean {
  const adds = (from: string, to: string) =>
    !differsOnlyInTicks(from, to) &&
    diffToEdits(from, to, { budget: DIFF_BUDGET }).some(({ insert }) => insert.trim() !== '')
  return adds(before.title, after.title) || adds(before.body, after.body)
}

function refusedWithoutAccess(rows: AccountRows, noteId: NoteId): NoteTextExchangeAnswer {
  return rows.isTaken(notes, noteId)
    ? refused('access_revoked', 'This note isn’t shared with you.')
    : refused('not_found', 'The server does not have this note yet.')
}

function refused(code: string, message: string): NoteTextExchangeAnswer {
  return { kind: 'refused', code, message }
}

function readStateVector(bytes: Uint8Array): Map<number, number> {
  try {
    return Y.decodeStateVector(bytes)
  } catch {
    throw new UpdateRefusedError('invalid_update', 'The server could not read this request.')
  }
}

function base64(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('base64')
}
