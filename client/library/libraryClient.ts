import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { Sql } from '@fendles/core/schema/sql'
import type { LiveQuery } from '../database/liveQuery'
import type { SqlParams } from '../database/port'
import type { OriginalId } from '../files/createOriginalDownloader'
import type { PastedFile } from '../files/fetchPastedFile'
import type { FileProgress } from '../files/fileProgress'
import type { LibraryFiles } from '../files/libraryFiles'
import type { LibraryWithDraft } from '../note-text/noteDraft'
import type { OpenNoteText } from '../note-text/noteTexts'
import type { NoteOpenResult } from './noteOpenSender'
import type { LibraryStatus } from './statusStore'
import type { UnsentApproval, UnsentCounts, UnsentWork } from './unsentWork'

/** One account's library on this device, as screens and the app's services see it. */
export type LibraryClient = LibraryWithDraft & {
  /** Null before `signIn`, after `signOut`, and once the library is closed. */
  readonly userId: AccountId | null
  readonly status: {
    getSnapshot(): LibraryStatus
    subscribe(listener: () => void): () => void
  }

  live(sql: Sql, params?: SqlParams, options?: { throttleMs?: number }): LiveQuery
  /** Tells the server that a note was opened, so that it reads the note's link if it hasn't yet. */
  noteOpened(noteId: NoteId): Promise<NoteOpenResult>

  readonly files: LibraryFiles
  readonly uploads: Pick<FileProgress, 'getSnapshot' | 'subscribe'>
  /** Downloads a file from someone else's note, unless this device already has it. Returns its path in `files`. */
  downloadOriginal(original: OriginalId): Promise<string>
  /** Downloads a file that was pasted before its content was on this device. Returns its path in `files`. */
  fetchPastedFile(file: PastedFile): Promise<string>
  readonly downloads: Pick<FileProgress, 'getSnapshot' | 'subscribe'>

  /** Close the returned text when done. */
  openNoteText(noteId: NoteId): OpenNoteText

  /**
   * Assigns the library to the account and starts syncing. Works without a network; `status` tells whether the
   * server accepts the sign-in.
   */
  signIn(options?: { discard?: UnsentApproval }): Promise<SignInResult>
  /** Empties the library on this device, unless that would lose unsent work that isn't in `discard`. */
  signOut(options?: { discard?: UnsentApproval }): Promise<SignOutResult>

  /** Saves what is being typed or recorded. Fails if this device can't store it, for example because it is full. */
  saveTyping(): Promise<void>
  /** Null if there is no unsent work, or if `approved` contains all of it. */
  findUnsentWork(approved?: UnsentApproval): Promise<UnsentWork | null>
  /**
   * Sends everything that is waiting. With `opIds`, may resolve as soon as these operations have been sent. Never
   * fails: what can't be sent stays queued.
   */
  send(opIds?: string[]): Promise<void>
  /** Like `send`, but first migrates changes that earlier versions of the app stored. Returns what is still unsent. */
  flush(): Promise<UnsentCounts>
  /** Reconnects to the server to fetch the latest changes. */
  reconnect(): Promise<void>

  close(): Promise<void>
}

export type SignInResult =
  | { result: 'signed_in' }
  /** Another account left unsent work on this device. Nothing was removed. */
  | ({ result: 'needs_decision' } & UnsentWork)

type SignOutResult =
  | { result: 'signed_out' }
  /**
   * Nothing was removed, because there is unsent work. If the person agrees to lose it, call
   * `signOut` again with `approval` as `discard`.
   */
  | ({ result: 'unsent' } & UnsentWork)
