/*
 * Times a new note from `startedAt` until its processing ends, with a span for each stage.
 * timeCapture limits how many notes are followed at once, followCapture goes through the stages in
 * order, and waitUntil holds a stage until a read of the note meets its condition. All waits for a
 * note share one deadline.
 */
import { api } from '@fendles/app/base/api/api'
import { crashReports } from '@fendles/app/base/reports/crashReports'
import { hasFilingFailed, isBeingFiled } from '@fendles/app/parts/notes/progress/filingState'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type NewNoteProgress,
  newNoteProgressRead,
} from '@fendles/client/reads/notes/newNoteProgress'
import { MAIN_QUEUE } from '@fendles/client/schema/uploadQueue'
import type { NoteId } from '@fendles/core/ids/recordId'
import { withResolvers } from '@fendles/core/values/withResolvers'
import type { SaveTimingReport } from '@fendles/core/wire/saveTiming'

const MEASURE_TIMEOUT_MS = 10 * 60_000
/** The maximum number of notes measured at the same time. Each one is read again whenever a note changes. */
const MAX_CONCURRENT = 20
const TABLES = ['items', MAIN_QUEUE, 'refused_writes']

/**
 * Raised before the first wait and lowered in `finally`, so a measurement that fails or times out
 * frees its place.
 */
let running = 0
/**
 * Shared by all measured notes. Zero until the app is first left, so notes count as in the
 * foreground until then.
 */
let leftAppAt = 0

export function markAppLeft(): void {
  leftAppAt = Date.now()
}

/** Measures how long it takes to save, send and process a new note. Never throws. */
export async function timeCapture(
  client: LibraryClient,
  { noteId, startedAt }: { noteId: NoteId; startedAt: number },
): Promise<void> {
  // Notes over the limit are skipped, not queued.
  if (running === MAX_CONCURRENT) return
  running++
  try {
    await followCapture(client, noteId, startedAt)
  } catch {
    // The library was closed, or the time ran out.
  } finally {
    running--
  }
}

async function followCapture(
  client: LibraryClient,
  noteId: NoteId,
  startedAt: number,
): Promise<void> {
  const note = { client, noteId, endsAt: startedAt + MEASURE_TIMEOUT_MS }
  const ofNote = { 'capture.item_id': noteId }
  // Taken as soon as the function is called, so call timeCapture right after the write. Any delay
  // would count as saving.
  const savedAt = Date.now()
  crashReports.span('capture.save', { from: startedAt, to: savedAt, attributes: ofNote })

  // `|| null` is needed because waitUntil accepts false as a result and would stop at the first
  // read.
  await waitUntil(note, ({ isSent }) => isSent === 1 || null)
  const sentAt = Date.now()
  crashReports.span('capture.ack', { from: savedAt, to: sentAt, attributes: ofNote })

  const outcome = await waitUntil(note, filingOutcome)
  const shownAt = Date.now()
  // If the note was started at 1000, leaving at 900 gives true and leaving at 1500 gives false.
  const foreground = leftAppAt < startedAt
  crashReports.span('capture.fendle', {
    from: startedAt,
    to: shownAt,
    attributes: {
      ...ofNote,
      'capture.outcome': outcome,
      'capture.foreground': foreground,
      'capture.source': 'app',
    },
  })
  // The device's clock may have been set back.
  const phoneMs = Math.max(0, shownAt - startedAt)
  // Reported before the last wait, so the report goes out even if processing never ends.
  const report = { itemId: noteId, phoneMs, outcome, source: 'app', foreground } as const
  void api.reportSaveTiming(report).catch(() => {})

  await waitUntil(note, ({ step }) => step === 'done' || step === 'failed' || null)
  const doneAt = Date.now()
  // The span starts at sending, the total at the very beginning. Started at 0, sent at 2000 and
  // done at 9000 gives a span of 7000 and a total of 9000.
  const attributes = { ...ofNote, 'capture.total_ms': doneAt - startedAt }
  crashReports.span('capture.filed', { from: sentAt, to: doneAt, attributes })
}

/** Null until the app can show the result. */
function filingOutcome(note: NewNoteProgress): SaveTimingReport['outcome'] | null {
  const { status, step, createdAt } = note
  if (isBeingFiled({ status, step, begunAt: createdAt }, Date.now())) return null
  // Checked before the status, so a note that failed while 'pending' doesn't wait for the timeout.
  if (hasFilingFailed(note)) return 'failed'
  if (status === 'pending' || status === 'processing') return null
  return status === 'needs_review' ? 'needs_review' : 'filed'
}

type FollowedNote = { client: LibraryClient; noteId: NoteId; endsAt: number }

/** Calls `find` after each change of the note, until it returns something other than null. */
async function waitUntil<Found>(
  { client, noteId, endsAt }: FollowedNote,
  find: (note: NewNoteProgress) => Found | null,
): Promise<Found> {
  const { db } = client
  const { promise, resolve, reject } = withResolvers<Found>()
  async function check(): Promise<void> {
    // A note that isn't found counts as not ready, and the wait goes on.
    const [note] = await readOnce(db, newNoteProgressRead(noteId))
    const found = note ? find(note) : null
    // Checks can overlap. Only the first result counts, because a promise settles once.
    if (found !== null) resolve(found)
  }
  const checkAgain = () => void check().catch(reject)
  // Listening starts before the first check, so no change falls between the two.
  const stopListening = db.onChange(TABLES, checkAgain)
  const timer = setTimeout(
    () => reject(new Error('Timed out while waiting for the new note.')),
    endsAt - Date.now(),
  )
  checkAgain()
  try {
    // Without `await`, the listener and the timer would be removed before the promise settles.
    return await promise
  } finally {
    stopListening()
    clearTimeout(timer)
  }
}
