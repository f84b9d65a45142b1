import { useClient } from '../../base/library/useClient'
import { deleteNotesWithUndo } from '../../parts/notes/deleteNotesWithUndo'
import { useSaveFinds } from '../../parts/notes/receipt/useSaveFinds'
import { useSaveReceipt } from '../../parts/notes/receipt/useSaveReceipt'
import { FoundTasksRow } from './FoundTasksRow'
import type { HomeSectionProps } from './HomeSectionProps'
import { SaveReceiptRow } from './SaveReceiptRow'
import { Unfolding } from './Unfolding'

export function LastSave({ tz }: HomeSectionProps) {
  const client = useClient()
  return (
    <>
      <Unfolding value={useSaveReceipt(tz)}>
        {(receipt) => (
          <SaveReceiptRow
            receipt={receipt}
            onUndo={() => deleteNotesWithUndo(client, receipt.noteIds)}
          />
        )}
      </Unfolding>
      <Unfolding value={useSaveFinds()}>{(finds) => <FoundTasksRow finds={finds} />}</Unfolding>
    </>
  )
}
