import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { openFendle } from '../fendles/openFendle'
import { FendlePickerSheet } from '../fendles/picker/FendlePickerSheet'
import { FendleTagSheet, type TagChoice } from './FendleTagSheet'
import type { FiledPlace } from './noteTags'

export type FilingSheet =
  { kind: 'fendle'; place: FiledPlace } | { kind: 'move'; from: FiledPlace } | { kind: 'choose' }

type Props = {
  noteId: string
  places: readonly FiledPlace[]
  isGuess: boolean
  /** The open one. */
  sheet: FilingSheet | null
  onSheet(sheet: FilingSheet | null): void
  onKeep(): void
  onChange(fendles: { added: string[]; removed: string[] }): Promise<void>
}

/** The sheets that change on which fendles a note is. */
export function NoteFilingSheets({ noteId, places, sheet, onSheet, ...props }: Props) {
  const { isGuess, onKeep, onChange } = props
  const currentIds = places.map(({ id }) => id)
  const close = () => onSheet(null)

  function act(choice: TagChoice, place: FiledPlace): void {
    close()
    if (choice === 'keep') onKeep()
    else if (choice === 'remove') void onChange({ added: [], removed: [place.id] })
    else if (choice === 'open') afterSheetDismissed(() => openFendle(place.id))
    else afterSheetDismissed(() => onSheet({ kind: 'move', from: place }))
  }
  function choose(ids: string[]): void {
    close()
    void onChange({
      added: ids.filter((id) => !currentIds.includes(id)),
      removed: currentIds.filter((id) => !ids.includes(id)),
    })
  }
  function moveTo(id: string): void {
    close()
    if (sheet?.kind !== 'move' || sheet.from.id === id) return
    void onChange({ added: [id], removed: [sheet.from.id] })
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
