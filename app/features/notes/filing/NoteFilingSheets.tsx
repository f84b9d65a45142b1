import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { openFendle } from '../../../base/frame/navigation/openFendle'
import { FendlePickerSheet } from '../../../parts/fendles/picker/FendlePickerSheet'
import { FendleTagSheet, type TagChoice } from './FendleTagSheet'
import type { FiledPlace } from './noteTags'

export type FilingSheet =
  { kind: 'fendle'; place: FiledPlace } | { kind: 'move'; from: FiledPlace } | { kind: 'choose' }

type Props = {
  noteId: string
  currentIds: readonly string[]
  isGuess: boolean
  /** The open one. */
  sheet: FilingSheet | null
  onSheet(sheet: FilingSheet | null): void
  onKeep(): void
  /** Takes all fendles that the note is to be on. */
  onChange(ids: readonly string[]): Promise<void>
}

/** The sheets that change on which fendles a note is. */
export function NoteFilingSheets({ noteId, currentIds, sheet, onSheet, ...props }: Props) {
  const { isGuess, onKeep, onChange } = props
  const close = () => onSheet(null)
  const without = (place: FiledPlace) => currentIds.filter((id) => id !== place.id)

  function act(choice: TagChoice, place: FiledPlace): void {
    close()
    if (choice === 'keep') onKeep()
    else if (choice === 'remove') void onChange(without(place))
    else if (choice === 'open') afterSheetDismissed(() => openFendle(place.id))
    else afterSheetDismissed(() => onSheet({ kind: 'move', from: place }))
  }
  function choose(ids: string[]): void {
    close()
    void onChange(ids)
  }
  function moveTo(id: string): void {
    close()
    if (sheet?.kind === 'move') void onChange([...without(sheet.from), id])
  }

  return (
    <>
      <FendleTagSheet
        place={sheet?.kind === 'fendle' ? sheet.place : null}
        isGuess={isGuess}
        onChoose={act}
        onClose={close}
      />
      <FendlePickerSheet
        visible={sheet?.kind === 'choose'}
        noteId={noteId}
        currentIds={currentIds}
        mode={{ kind: 'choose', onDone: choose }}
        onClose={close}
      />
      <FendlePickerSheet
        visible={sheet?.kind === 'move'}
        noteId={noteId}
        currentIds={currentIds}
        mode={{ kind: 'move', onMove: moveTo }}
        onClose={close}
      />
    </>
  )
}
