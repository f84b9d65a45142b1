import type { DatabaseSync } from 'node:sqlite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { joinDoubledBoxes } from '@fendles/core/note-document/joinDoubledBoxes'
import { mendMergedLines } from '@fendles/core/note-document/mendMergedLines'
import { notes } from '@fendles/core/schema/notes'
import type {
  NoteTextExchangeAnswer,
  NoteTextExchangeRequest,
} from '@fendles/core/wire/noteTextExchange'
import * as Y from 'yjs'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { applyDeviceUpdate, EarlierUpdatesNeededError, UpdateRefusedError } from './deviceUpdate'
import { changeWords } from './noteWords'
import { unknownTaskActions } from './taskReceipts'

type Place = { account: string; noteId: string }

/** Takes in what a device wrote in a note, stores it, and answers with what the device lacks. */
export function exchangeWords(
  db: DatabaseSync,
  { account, noteId }: Place,
  request: Pick<NoteTextExchangeRequest, 'knownTaskActions' | 'update' | 'stateVector'>,
): NoteTextExchangeAnswer {
  const rows = accountRows(db, account)
  const now = isoNow()

  function exchange(): NoteTextExchangeAnswer {
    const note = rows.find(notes, noteId)
    if (!note) return refused('not_found', 'The server does not have this note yet.')
    if (note.deleted_at !== null) return refused('note_deleted', 'This note was deleted.')
    const deviceVector = Buffer.from(request.stateVector, 'base64')
    const stateVector = readStateVector(deviceVector)
    const known = request.knownTaskActions
    const actions = unknownTaskActions(rows, noteId, { known, stateVector })
    if (actions.length > 0) return { kind: 'task_actions', actions }
    return changeWords(rows, note, {
      now,
      change(document) {
        if (request.update) {
          const update = Buffer.from(request.update, 'base64')
          applyDeviceUpdate(document, update)
          joinDoubledBoxes(document.getText('body'))
          mendMergedLines(document.getText('body'), update, deviceVector)
        }
        return {
          kind: 'ok',
          stateVector: base64(Y.encodeStateVector(document)),
          update: base64(Y.encodeStateAsUpdate(document, deviceVector)),
        }
      },
    })
  }

  try {
    return transaction(db, exchange)
  } catch (error) {
    if (error instanceof EarlierUpdatesNeededError) return { kind: 'needs_earlier_updates' }
    if (error instanceof UpdateRefusedError) return refused(error.code, error.message)
    throw error
  }
}

function refused(code: string, message: string): NoteTextExchangeAnswer {
  return { kind: 'refused', code, message }
}

function readStateVector(bytes: Uint8Array): Map<number, number> {
  try {
    return Y.decodeStateVector(bytes)
  } catch {
    throw new UpdateRefusedError('invalid_update', 'The server could not read what the device has.')
  }
}

function base64(bytes: Uint8Array): string {
  return Buffer.from(bytes).toString('base64')
}
