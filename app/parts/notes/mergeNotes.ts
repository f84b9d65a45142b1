import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { hasUnsentText } from '@fendles/client/reads/notes/unsentText'
import { readMerge, readMergeUndo } from '@fendles/client/reads/sharing/libraryChanges'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { acceptMerge, MergeGoneError, undoMerge } from '@fendles/client/writes/notes/noteMerges'
import type { NoteId } from '@fendles/core/ids/recordId'
import { mergeAccessWording } from '@fendles/core/sharing/accessWording'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { showMessage } from '../../base/frame/appMessage'
import { askToConfirm } from '../../base/frame/askDecision'
import { syncFully } from '../../base/library/syncFully'
import { network } from '../../base/platform/network'
import { confirmSharing } from '../sharing/confirmSharing'

/** The note `foldedId` is merged into the note `keptId`. */
type Pair = { keptId: NoteId; foldedId: NoteId }

/** Says who would be able to read more or less after the merge. Null if nobody. */
export async function mergeAccessLine(
  { db, userId }: LibraryClient,
  pair: Pair,
): Promise<string | null> {
  if (userId === null) return null
  return mergeAccessWording(
    await readAccessChange(db, { me: userId, change: await readMerge(db, pair) }),
  )
}

export type ConfirmedMerge = Pair & {
  id: string
  /** The title of the confirmation: "Merge these two notes". */
  question: string
  /** What `mergeAccessLine` returned when the person confirmed. */
  shownAccessLine: string | null
}

/**
 * Syncs first, because the server merges the notes and needs their latest text. If the sync shows that other
 * people would gain or lose access, asks for confirmation again.
 */
export function mergeNotes(client: LibraryClient, merge: ConfirmedMerge): Promise<void> {
  return createMerger()(client, merge)
}

/** Returns a `mergeNotes` that syncs only once, unless a note is merged a second time. */
export function createMerger(): typeof mergeNotes {
  let synced: Promise<void> | null = null
  const merged = new Set<NoteId>()
  return async (client, { id, question, shownAccessLine, ...pair }) => {
    if (merged.has(pair.keptId) || merged.has(pair.foldedId)) {
      merged.clear()
      synced = null
    }
    synced ??= syncBeforeMerge(client)
    await synced
    // The merged note would lack text that the server has refused.
    if (await hasUnsentText(client.db, [pair.keptId, pair.foldedId])) {
      throw new NotInStepError('text_refused')
    }
    const line = await mergeAccessLine(client, pair)
    if (line !== null && line !== shownAccessLine) {
      const confirmation = decision({ question, body: line, confirm: 'Merge' })
      if (!(await askToConfirm(confirmation))) throw new StayApartError()
    }
    await client.write(acceptMerge, id)
    merged.add(pair.keptId).add(pair.foldedId)
  }
}

async function syncBeforeMerge(client: LibraryClient): Promise<void> {
  const { kind } = await syncFully(client)
  if (kind !== 'updated') throw new NotInStepError(kind)
}

class StayApartError extends Error {
  override name = 'StayApartError'
}

export async function undoNoteMerge(client: LibraryClient, mergeId: string): Promise<void> {
  await client.write(undoMerge, mergeId)
  if (!network.isOnline()) showMessage({ kind: 'receipt', text: APART_LATER })
}

/** Asks for confirmation if the undo would let more people see one of the notes. */
export async function undoNoteMergeAfterAsking(
  client: LibraryClient,
  mergeId: string,
): Promise<void> {
  const change = await readMergeUndo(client.db, mergeId)
  await confirmSharing(client, { change, confirm: 'Undo' })
  await undoNoteMerge(client, mergeId)
}

const APART_LATER = 'The notes will be separated once you’re online'

class NotInStepError extends Error {
  override name = 'NotInStepError'

  constructor(readonly why: keyof typeof WHY_NOT_IN_STEP) {
    super(`This phone and the server are out of sync: ${why}.`)
  }
}

const WHY_NOT_IN_STEP = {
  offline: 'you’re offline',
  not_answering: 'the server isn’t answering',
  unsent_left: 'your latest changes are still on their way',
  text_refused: 'the server didn’t accept the text of one of them',
}

export function mergeFailure(error: unknown): string {
  const wording = { verb: 'merge', object: 'these notes' }
  if (error instanceof StayApartError) return 'These notes stay separate'
  if (error instanceof NotInStepError) {
    return failure({ ...wording, detail: WHY_NOT_IN_STEP[error.why] })
  }
  if (error instanceof MergeGoneError) {
    return failure({ ...wording, detail: 'the suggestion is gone' })
  }
  return failure(wording)
}
