import { useNow } from '@fendles/app/base/dates/useNow'
import { appLog } from '@fendles/app/base/frame/appLog'
import { useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { foundTasksRead } from '@fendles/client/reads/tasks/foundTasks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { useEffect } from 'react'
import { saveReceiptEnd } from './saveReceipt'
import { markSaveReceiptShown } from './saveReceiptStore'
import { useLastSave } from './useLastSave'

export type SaveFinds = {
  noteIds: NoteId[]
  count: number
  /** Null if there are several notes. */
  title: string | null
}

/** Tasks found in the last saved notes. Null if there are none, or if Home no longer shows them. */
export function useSaveFinds(): SaveFinds | null {
  const client = useClient()
  const isScreenShown = useTabSubscribed()
  const { data: record } = useLastSave()
  const end = record && saveReceiptEnd({ ...record, shownAt: record.findsShownAt })
  const now = useNow(end === null ? [] : [end])
  const isOver = record === null || end === null || now >= end
  const { data: found } = useRead(isOver ? null : foundTasksRead(record.noteIds))
  const [first] = found
  const finds = !isOver && first ? { noteIds: record.noteIds, count: found.length } : null

  const idToMark = isScreenShown && finds && record?.findsShownAt === undefined ? record?.id : null
  useEffect(() => {
    if (!idToMark) return
    markSaveReceiptShown(client, idToMark, new Date(), 'findsShownAt').catch((error) =>
      appLog.warn('save_receipt.mark_shown', { cause: String(error) }),
    )
  }, [client, idToMark])
  if (!finds || !first) return null
  const { noteTitle: title, noteContent: content } = first
  const name = displayTitleOf({
    title,
    content,
    sourceUrl: null,
    enrichment: null,
    recordedMs: null,
  })
  return { ...finds, title: finds.noteIds.length === 1 ? name : null }
}
