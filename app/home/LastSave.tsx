import { useSaveReceipt } from '../capture/receipt/useSaveReceipt'
import { useClient } from '../library/useClient'
import { deleteNotesWithUndo } from '../notes/deleteNotesWithUndo'
import type { HomeSectionProps } from './HomeSectionProps'
import { SaveReceiptRow } from './SaveReceiptRow'
import { Unfolding } from './Unfolding'

export function LastSave({ tz }: HomeSectionProps) {
  const client = useClient()
  return (
    <Unfolding value={useSaveReceipt(tz)}>
      {(receipt) => (
        <SaveReceiptRow
          receipt={receipt}
          onUndo={() => deleteNotesWithUndo(client, receipt.noteIds)}
        />
      )}
    </Unfolding>
  )
}
