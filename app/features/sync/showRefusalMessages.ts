import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type KeptText, keptTextsOf, keptTextsRead } from '@fendles/client/note-text/keptText'
import { makeRead, readOnce } from '@fendles/client/reads/makeRead'
import { notTakenRead } from '@fendles/client/reads/notTakenChanges'
import { REFUSED_NOTES_SQL, type RefusedNote } from '@fendles/client/upload/refusedNotes'
import { isoNow } from '@fendles/core/dates/rowTime'
import { showMessage, withdrawOffer } from '../../base/frame/appMessage'
import type { AppMessage } from '../../base/frame/messageRules'
import { openPageOnce } from '../../base/frame/navigation/openPage'
import { followRead } from '../../base/library/followRead'
import { isUndone, waitsForConsent } from './notTaken'
import { notTakenToastMessage } from './notTakenToastMessage'
import { syncActions } from './syncActions'

let openScreens = 0
let lastAction: AppMessage['action']

/** Call this while a screen lists the refused changes. No messages appear until the returned function is called. */
export function suppressRefusalMessages(): () => void {
  withdrawMessage()
  openScreens += 1
  return () => {
    openScreens -= 1
  }
}

/**
 * Shows a message when the server refuses a change. The screen then returns to the old values, so
 * without a message the app would seem to have lost the change.
 */
export function showRefusalMessages(client: LibraryClient): () => void {
  const startedAt = isoNow()
  const reportedKeys = new Set<string>()
  const changes = followRead(client, notTakenRead(startedAt))
  const notes = followRead(client, makeRead<RefusedNote>(REFUSED_NOTES_SQL))
  const keptTexts = client.userId === null ? null : followRead(client, keptTextsRead(client.userId))

  function isNew(refusedAt: string, id: string): boolean {
    return refusedAt >= startedAt && !reportedKeys.has(refusedAt + id)
  }

  function check(): void {
    const { lastSyncedAt } = client.status.getSnapshot()
    const undone = changes
      .rows()
      .filter((change) => isNew(change.refusedAt, change.opId) && isUndone(change, lastSyncedAt))
    const refusedNotes = notes.rows().filter((note) => isNew(note.refusedAt, note.id))
    // Only texts of notes that can't be opened any more. Other kept texts are shown on the page of their note.
    const orphaned = keptTextsOf(keptTexts?.rows() ?? []).filter(
      ({ reason, createdAt, name }) => reason === 'access_revoked' && isNew(createdAt, name),
    )
    for (const { refusedAt, opId } of undone) reportedKeys.add(refusedAt + opId)
    for (const { refusedAt, id } of refusedNotes) reportedKeys.add(refusedAt + id)
    for (const { createdAt, name } of orphaned) reportedKeys.add(createdAt + name)
    if (undone.length + refusedNotes.length + orphaned.length > 0) {
      void tell(new Set(undone.map(({ opId }) => opId)), refusedNotes, orphaned)
    }
  }

  async function tell(
    undone: ReadonlySet<string>,
    refusedNotes: RefusedNote[],
    orphaned: KeptText[],
  ): Promise<void> {
    // Read the changes again, because the names in `changes` may still be the refused ones.
    const current = await readOnce(client.db, notTakenRead(startedAt))
    const news = current.filter(({ opId }) => undone.has(opId))
    const text = notTakenToastMessage(news, refusedNotes, orphaned)
    if (text === null || openScreens > 0) return
    withdrawMessage()
    const [change] = news
    const isAlone = news.length + refusedNotes.length + orphaned.length === 1
    lastAction =
      isAlone && change && waitsForConsent(change)
        ? { label: 'Add anyway', onPress: () => syncActions(client).addAnyway(change.opId) }
        : { label: 'See why', onPress: () => openPageOnce('/settings/sync') }
    showMessage({ kind: 'failure', text, action: lastAction })
  }

  const sources = [changes, notes, client.status, keptTexts]
  const stops = sources.map((source) => source?.subscribe(check))
  return () => {
    for (const stop of stops) stop?.()
  }
}

/** Removes the previous message. A new one or the list of refused changes replaces it. */
function withdrawMessage(): void {
  if (lastAction) withdrawOffer(lastAction)
}
