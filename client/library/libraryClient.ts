import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { Sql } from '@fendles/core/schema/sql'
import type { LiveQuery } from '../database/liveQuery'
import type { SqlParams } from '../database/port'
import type { OriginalId } from '../files/createOriginalKeeper'
import type { FileProgress } from '../files/fileProgress'
import type { LibraryFiles } from '../files/libraryFiles'
import type { LibraryWithDraft } from '../note-text/noteDraft'
import type { OpenNoteText } from '../note-text/noteTexts'
import type { NoteOpenResult } from './noteOpenSender'
import type { LibraryStatus } from './statusStore'
import type { UnsentApproval, UnsentCounts, UnsentWork } from './unsentWork'

/** One account's library on this device, as screens and the app's services see it. */
export type LibraryClient = LibraryWithDraft & {
  /** The signed-in account; null until `signIn` and after `signOut`. */
  readonly userId: AccountId | null
  readonly status: {
    /** The same object until something changes. */
    getSnapshot(): LibraryStatus
    /** Gives the way to stop listening. */
    subscribe(listener: () => void): () => void
  }

  /** The same live read for the same question, so that screens share it. */
  live(sql: Sql, params?: SqlParams, options?: { throttleMs?: number }): LiveQuery
  /** Tells the server that a note was opened, which it may only now read. */
  noteOpened(noteId: NoteId): Promise<NoteOpenResult>

  /** Pictures, videos, documents and sounds on this device. */
  readonly files: LibraryFiles
  /** How far the files on their way to the server are. */
  readonly uploads: Pick<FileProgress, 'getSnapshot' | 'subscribe'>
  /** Brings a file of another person's note here, and gives its path among `files`. */
  keepOriginal(original: OriginalId): Promise<string>
  /** How far those on their way are. */
  readonly downloads: Pick<FileProgress, 'getSnapshot' | 'subscribe'>

  /** The words of a note, to show and to change. Close them when they aren't needed any more. */
  openNoteText(noteId: NoteId): OpenNoteText

  /**
   * Makes the library the account's own and begins to keep it in step. It needs no network: whether
   * the server accepts the sign-in, the status tells.
   */
  signIn(options?: { discard?: UnsentApproval }): Promise<SignInResult>
  /** Empties the library on this device, but for unsent work that `discard` doesn't give up. */
  signOut(options?: { discard?: UnsentApproval }): Promise<SignOutResult>

  /** What would be lost with the library, beyond what was approved; null when that is nothing. */
  findUnsentWork(approved?: UnsentApproval): Promise<UnsentWork | null>
  /** Sends what waits, or only the given operations. It never fails: what can't go now stays. */
  send(opIds?: string[]): Promise<void>
  /** Sends what waits, and tells what still does. */
  flush(): Promise<UnsentCounts>
  /** Asks the server for news by a fresh connection. */
  reconnect(): Promise<void>

  close(): Promise<void>
}

export type SignInResult =
  /** `newCopy`: the library on this device began empty. */
  | { result: 'signed_in'; userId: AccountId; newCopy: boolean }
  /** Another account left work in this file. Nothing was removed. */
  | ({ result: 'needs_decision'; otherUserId: string } & UnsentWork)

type SignOutResult =
  | { result: 'signed_out' }
  /** Nothing was removed. The approval is for a second call, once the person agreed. */
  | ({ result: 'unsent' } & UnsentWork)
