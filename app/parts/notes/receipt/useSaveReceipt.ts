import { useNow } from '@fendles/app/base/dates/useNow'
import { appLog } from '@fendles/app/base/frame/appLog'
import { useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { useCanSync, useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { savedNoteOf, savedNotesRead } from '@fendles/client/reads/notes/savedNotes'
import { everyFendleRead } from '@fendles/client/reads/sharing/everyFendle'
import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { useEffect } from 'react'
import { type SaveReceipt, saveReceipt, saveReceiptEnd } from './saveReceipt'
import { markSaveReceiptShown } from './saveReceiptStore'
import { useLastSave } from './useLastSave'

export function useSaveReceipt(zone: string): SaveReceipt | null {
  const client = useClient()
  const isScreenShown = useTabSubscribed()
  const isAiOff = useAiConsent() === 'off'
  const canFile = useCanSync() && !isAiOff
  const { data: record } = useLastSave()
  const now = new Date(useNow(record ? [saveReceiptEnd(record)] : [], { midnightIn: zone }))
  const isOver = record === null || now.getTime() >= saveReceiptEnd(record)
  const notes = useRead(isOver ? null : savedNotesRead(record.noteIds), (rows) =>
    rows.map(savedNoteOf),
  )
  const fendles = useRead(isOver ? null : everyFendleRead(), buildFendleIndex)
  const library = { notes: notes.data, fendles: fendles.data }
  const receipt = isOver ? null : saveReceipt(record, library, { now, zone, canFile })

  const unseenId =
    isScreenShown && receipt && record?.shownAt === undefined ? record?.id : undefined
  useEffect(() => {
    if (unseenId === undefined) return
    markSaveReceiptShown(client, unseenId, new Date()).catch((error) =>
      appLog.warn('save_receipt.mark_shown', { cause: String(error) }),
    )
  }, [client, unseenId])
  return receipt
}
