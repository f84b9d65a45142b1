import type { FendleId } from '@fendles/core/ids/recordId'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'

export type Filing = {
  /** The one that is open. */
  sheet: 'add' | 'move' | null
  /** The fendles that all the picked notes are on. */
  sharedIds: readonly FendleId[]
  /** The one whose page the list is on. */
  fendleId: FendleId | null
  onFile(chosen: readonly string[]): void
  onMove(fendleId: FendleId): void
  onClose(): void
}

/** In which the person chooses fendles for the picked notes. */
export function FilingSheets({ sheet, sharedIds, fendleId, onFile, onMove, onClose }: Filing) {
  return (
    <>
      <FendlePickerSheet
        visible={sheet === 'add'}
        noteId={null}
        currentIds={sharedIds}
        mode={{ kind: 'choose', onDone: onFile }}
        onClose={onClose}
      />
      <FendlePickerSheet
        visible={sheet === 'move'}
        noteId={null}
        currentIds={fendleId === null ? [] : [fendleId]}
        mode={{ kind: 'move', onMove }}
        onClose={onClose}
      />
    </>
  )
}
