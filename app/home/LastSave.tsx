import { useState } from 'react'
import type { SaveReceipt } from '../capture/receipt/saveReceipt'
import { useSaveReceipt } from '../capture/receipt/useSaveReceipt'
import { useClient } from '../library/useClient'
import { deleteNotesWithUndo } from '../notes/deleteNotesWithUndo'
import type { HomeSectionProps } from './HomeSectionProps'
import { SaveReceiptRow } from './SaveReceiptRow'
import { Unfolding } from './Unfolding'

export function LastSave({ tz }: HomeSectionProps) {
  const client = useClient()
  const receipt = useSaveReceipt(tz)
  // It keeps its words while it goes.
  const [shown, setShown] = useState(receipt)
  if (receipt && !isSame(receipt, shown)) setShown(receipt)
  if (!shown) return null
  return (
    <Unfolding isOpen={receipt !== null} onFolded={() => setShown(null)}>
      <SaveReceiptRow receipt={shown} onUndo={() => deleteNotesWithUndo(client, shown.noteIds)} />
    </Unfolding>
  )
}

function isSame(a: SaveReceipt, b: SaveReceipt | null): boolean {
  return a.words === b?.words && a.noteIds.join() === b.noteIds.join()
}
