import { ApiError } from '@fendles/app/base/api/ApiError'
import { api } from '@fendles/app/base/api/api'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { followRead } from '@fendles/app/base/library/followRead'
import { whenDownloaded } from '@fendles/app/base/library/whenDownloaded'
import { network } from '@fendles/app/base/platform/network'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { makeRead } from '@fendles/client/reads/makeRead'
import { liveThingsOfKindSql } from '@fendles/client/reads/things/thingsOfKind'
import { pageTextPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'

/** Older articles are only downloaded when they are opened. */
const MAX_ARTICLES = 50
/** Typing also changes the table of notes, so wait before looking for new articles again. */
const MIN_PAUSE_MS = 1000

/** The notes made from the pages of unread articles. Notes that only mention an article don't have its text. */
const unreadArticlesRead = {
  ...makeRead<{ noteId: NoteId }>(
    Sql`SELECT note.id AS noteId FROM entities
    JOIN item_entities link ON link.entity_id = entities.id AND link.deleted_at IS NULL
      AND link.found_in IS NOT 'note'
    JOIN items note ON note.id = link.item_id AND note.deleted_at IS NULL
      AND note.source_url IS NOT NULL AND note.enrichment IS NOT NULL
    WHERE ${liveThingsOfKindSql('article_paper')} AND entities.state IS NOT 'read'
    ORDER BY entities.created_at DESC, note.id LIMIT ?`,
    [MAX_ARTICLES],
  ),
  throttleMs: MIN_PAUSE_MS,
}

export const keepArticlesForOffline: UpkeepJob = (client) => {
  const articles = followRead(client, unreadArticlesRead)
  const done = new Set<NoteId>()
  let isBusy = false
  let isStopped = false
  const findNext = () =>
    isStopped ? undefined : articles.rows().find(({ noteId }) => !done.has(noteId))

  async function download(): Promise<void> {
    if (isBusy) return
    isBusy = true
    for (let next = findNext(); next; next = findNext()) {
      const { noteId } = next
      try {
        const isHere = await client.files.size(pageTextPath(noteId))
        if (!isHere) await downloadPageText(client.files, noteId)
      } catch (error) {
        const isRefused = error instanceof ApiError && error.kind === 'http'
        // The server couldn't be reached. The downloads continue when the network or the list of articles changes.
        if (!isRefused) break
      }
      done.add(noteId)
    }
    isBusy = false
  }

  let unsubscribe = () => {}
  const cancel = whenDownloaded(client, () => {
    unsubscribe = articles.subscribe(() => void download())
  })
  const unsubscribeNetwork = network.subscribe(() => void download())
  return () => {
    isStopped = true
    cancel()
    unsubscribe()
    unsubscribeNetwork()
  }
}

/** Returns the text and stores it on the device. Null if the server has no text. */
export async function downloadPageText(
  files: LibraryClient['files'],
  noteId: NoteId,
): Promise<string | null> {
  const { text } = await api.getSourceText(noteId)
  if (text === null) return null
  try {
    await files.write(pageTextPath(noteId), new TextEncoder().encode(text))
  } catch (error) {
    // Show the text anyway. It just won't be available offline.
    appLog.warn('article.keep_words', { cause: String(error) })
  }
  return text
}
