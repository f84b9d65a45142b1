import { attachmentPath } from '@fendles/core/files/filePaths'
import { parseQrCode } from '@fendles/core/files/parseQrCode'
import { FILE_PROBLEMS } from '@fendles/core/files/uploadFailures'
import { Sql } from '@fendles/core/schema/sql'
import { filesToSendRead, type WaitingFile } from '../reads/files/waitingFiles'
import { readOnce } from '../reads/makeRead'
import { files_to_send } from '../schema/deviceTables'
import { UPLOAD_QUEUES } from '../schema/uploadQueue'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import { type OnSent, ServerFailure } from '../sync/serverFailure'
import { withTimeLimit } from '../sync/withTimeLimit'
import {
  forgetDeletedFiles,
  forgetProblems,
  releaseFilesInText,
  settleInterruptedFiles,
} from '../writes/files/settleFilesInText'
import { settleSentFile } from '../writes/files/settleSentFile'
import { runWrite } from '../writes/runWrite'
import { FileNotSentError, NoteGoneError } from './fileNotSentError'
import type { FileProgress } from './fileProgress'
import type { LibraryFiles } from './libraryFiles'
import { sendFile } from './sendFile'

/** Retries become less and less frequent, because a file that keeps failing would drain the battery. */
const PACE = { restMs: 0, restMaxMs: 0, retryFirstMs: 1000, retryMaxMs: 30 * 60_000 }
/** How long `flush` waits for the uploads. They continue afterwards. */
const SEND_ALL_TIMEOUT_MS = 5000
/** If a picture's QR codes can't be read in this time, it is sent without them. */
const CODES_TIMEOUT_MS = 30_000

/** Changes in these tables can make a file ready to send, for example because its note has reached the server. */
const TABLES = [files_to_send.name, ...UPLOAD_QUEUES, 'refused_writes']

export type FileSenderOptions = { files: LibraryFiles; uploads: Pick<FileProgress, 'set'> }
type Options = LibrarySession & FileSenderOptions & { onAnswer: OnSent }

type KnownFile = Pick<WaitingFile, 'id' | 'state' | 'waits_for_reference'>

export function createFileSender(session: Options): LibraryWorker {
  const { db, files, network, uploads, signal, onError, onAnswer } = session
  const stops: (() => void)[] = []
  let knownFiles: KnownFile[] = []
  let wasConnected = false
  let current: { id: string; stopping: AbortController } | null = null
  /** Failed attempts since the last file was sent. */
  let failures = 0

  const sending = createPacedWork(async () => {
    const tried = new Set<string>()
    let failure: Error | null = null
    while (!signal.aborted && network.isOnline()) {
      const due = await readOnce(db, filesToSendRead())
      const file = due.find(({ id }) => !tried.has(id))
      if (!file) break
      tried.add(file.id)
      failure = (await sendOne(file)) ?? failure
    }
    if (failure) throw failure
  }, PACE)

  /** Returns the error if the upload should be retried. */
  async function sendOne(file: WaitingFile): Promise<Error | null> {
    const { id } = file
    const stopping = new AbortController()
    current = { id, stopping }
    if (signal.aborted) stopping.abort()
    uploads.set(id, 0)
    try {
      const onProgress = (part: number) => uploads.set(id, part)
      const transfer = { ...session, signal: stopping.signal, onProgress }
      const ready = await withFindings(file, stopping.signal)
      const { noteId } = await sendFile(ready, transfer, failures)
      failures = 0
      onAnswer(null)
      await runWrite(db, settleSentFile, [file, noteId])
      return null
    } catch (error) {
      if (stopping.signal.aborted) return null
      failures++
      return settleFailure(file, error)
    } finally {
      current = null
      uploads.set(id, null)
    }
  }

  /**
   * Reads the QR codes in a picture just before it is uploaded. On a slow device that takes seconds, which is too long
   * when the picture is added. After the upload it would be too late, because the server accepts no codes then.
   */
  async function withFindings(file: WaitingFile, stopping: AbortSignal): Promise<WaitingFile> {
    if (file.kind !== 'image' || file.findings !== null) return file
    const limit = { ms: CODES_TIMEOUT_MS, signal: stopping }
    const codes = await withTimeLimit(limit, () => files.codesIn(attachmentPath(file))).catch(
      () => [],
    )
    stopping.throwIfAborted()
    const findings = codes.map(parseQrCode)
    await runWrite(db, (ctx) => ctx.update(files_to_send, file.id, { findings }), [])
    return { ...file, findings: JSON.stringify(findings) }
  }

  async function settleFailure(file: WaitingFile, error: unknown): Promise<Error | null> {
    if (error instanceof NoteGoneError && !(await isNoteOnDevice(file))) {
      await runWrite(db, (ctx) => ctx.remove(files_to_send, file.id), [])
      return null
    }
    // The note still exists on this device, so the server may have been restored from a backup. Once the server has
    // received the note again, a retry succeeds.
    const failure = error instanceof NoteGoneError ? new FileNotSentError('server') : error
    if (!(failure instanceof FileNotSentError)) {
      onError('sending a file', failure)
      return new FileNotSentError('server', failure)
    }
    if (failure.cause instanceof ServerFailure) onAnswer(failure.cause)
    const last_error = FILE_PROBLEMS[failure.problem]
    const state = failure.isFinal ? 'failed' : 'waiting'
    // Retries can fail for other reasons in between. People would then be told again that the file is too large.
    const isOverLimit = file.last_error === FILE_PROBLEMS.overLimit
    if (isOverLimit && !failure.isFinal) return failure
    if (last_error !== file.last_error || state !== file.state) {
      const change = { state, last_error }
      await runWrite(db, (ctx) => ctx.update(files_to_send, file.id, change), [])
    }
    return failure.isFinal ? null : failure
  }

  /** True too if only the note's unsent text is left, because that is saved as a new note, which takes the file over. */
  async function isNoteOnDevice({ id, belongs_to }: WaitingFile): Promise<boolean> {
    const sql =
      belongs_to === 'recording'
        ? Sql`SELECT 1 FROM recordings WHERE id = ? AND deleted_at IS NULL`
        : Sql`SELECT 1 FROM files_to_send f WHERE id = ? AND (
            EXISTS (SELECT 1 FROM items WHERE id = f.item_id AND deleted_at IS NULL)
            OR EXISTS (SELECT 1 FROM note_text_updates WHERE item_id = f.item_id))`
    return (await db.get(sql, [id])) !== null
  }

  async function followFiles(): Promise<void> {
    const before = knownFiles
    knownFiles = await db.getAll<KnownFile>(
      Sql`SELECT id, state, waits_for_reference FROM files_to_send`,
    )
    const ids = new Set(knownFiles.map(({ id }) => id))
    // Cancel the upload of a deleted file. Its bytes stay until the next start, in case the person undoes the deletion.
    if (before.some(({ id }) => id === current?.id && !ids.has(id))) current?.stopping.abort()
    const waitingBefore = new Set(before.filter(isWaiting).map(({ id }) => id))
    releaseAndSend()
    // A new file doesn't wait for the retries of others.
    if (knownFiles.some((file) => isWaiting(file) && !waitingBefore.has(file.id)))
      sending.tryAgain()
  }

  const report = (error: unknown) => signal.aborted || onError('files', error)
  const follow = () => void followFiles().catch(report)

  function releaseAndSend(): void {
    const areWaiting = knownFiles.some((file) => file.waits_for_reference === 1)
    if (areWaiting) void runWrite(db, releaseFilesInText, []).catch(report)
    // An undo may have restored a deleted file, which then has to be uploaded.
    if (knownFiles.length > 0) sending.ask()
  }

  function sendNow(): void {
    sending.ask()
    sending.tryAgain()
  }

  /** Retries files when the sync engine has reconnected, because it notices first that the server is back. */
  function followServer(): void {
    const { connected } = db.powersync.currentStatus
    if (connected && !wasConnected) sendNow()
    wasConnected = connected
  }

  return {
    start(): void {
      signal.addEventListener('abort', () => current?.stopping.abort())
      stops.push(
        network.subscribe(sendNow),
        db.powersync.registerListener({ statusChanged: followServer }),
        db.onChange(TABLES, follow),
        db.onChange(['items'], releaseAndSend),
      )
      void runWrite(
        db,
        async (ctx) => {
          await settleInterruptedFiles(ctx)
          await forgetDeletedFiles(ctx)
          await forgetProblems(ctx)
        },
        [],
      )
        .catch(report)
        .then(follow)
    },

    async flush(): Promise<void> {
      // Files that couldn't be sent are retried later.
      await withTimeLimit({ ms: SEND_ALL_TIMEOUT_MS }, sending.now).catch(() => {})
    },

    stop(): Promise<void> {
      for (const stop of stops.splice(0)) stop()
      return sending.stop()
    },
  }
}

const isWaiting = ({ state, waits_for_reference }: KnownFile) =>
  state === 'waiting' && waits_for_reference === 0
