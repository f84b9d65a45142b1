import { useRead } from '@fendles/app/base/library/useRead'
import {
  type NoteRecordingRow,
  noteRecordingsRead,
} from '@fendles/client/reads/files/noteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

export type NoteRecording = Omit<NoteRecordingRow, 'peaks'> & { peaks: number[] }

/** Oldest first. */
export const useNoteRecordings = (noteId: NoteId) => useRead(noteRecordingsRead(noteId), withPeaks)

const peaksSchema = z.array(z.number()).catch([])

function withPeaks(rows: NoteRecordingRow[]): NoteRecording[] {
  return rows.map((row) => ({ ...row, peaks: peaksSchema.parse(parsedJson(row.peaks)) }))
}
