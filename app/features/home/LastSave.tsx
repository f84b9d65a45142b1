import type { NoteId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { useSaveFinds } from '../../parts/notes/receipt/useSaveFinds'
import { useSaveReceipt } from '../../parts/notes/receipt/useSaveReceipt'
import { FoundTasksRow } from './FoundTasksRow'
import type { HomeSectionProps } from './HomeSectionProps'
import { MoveNoteSheet } from './MoveNoteSheet'
import { SaveReceiptRow } from './SaveReceiptRow'
import { Unfolding } from './Unfolding'

export function LastSave({ zone }: HomeSectionProps) {
  const [move, setMove] = useState<{ noteId: NoteId; isOpen: boolean } | null>(null)
  return (
    <>
      <Unfolding value={useSaveReceipt(zone)}>
        {(receipt) => (
          <SaveReceiptRow
            receipt={receipt}
            onMove={(noteId) => setMove({ noteId, isOpen: true })}
          />
        )}
      </Unfolding>
      <Unfolding value={useSaveFinds()}>{(finds) => <FoundTasksRow finds={finds} />}</Unfolding>
      {/* Outside the receipt, which may disappear while the person is still choosing. */}
      {move && (
        <MoveNoteSheet
          noteId={move.noteId}
          visible={move.isOpen}
          onClose={() => setMove({ ...move, isOpen: false })}
        />
      )}
    </>
  )
}
