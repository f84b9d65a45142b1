import { useClient } from '../../base/library/useClient'
import { deleteNotesWithUndo } from '../../parts/notes/deleteNotesWithUndo'
import { useSaveReceipt } from '../../parts/notes/receipt/useSaveReceipt'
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
