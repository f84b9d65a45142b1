import { openFendle } from '@fendles/app/base/frame/navigation/openFendle'
import { ChooseFendlesSheet } from '@fendles/app/parts/fendles/picker/ChooseFendlesSheet'
import { MoveToFendleSheet } from '@fendles/app/parts/fendles/picker/MoveToFendleSheet'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { FendleTagSheet, type TagChoice } from './FendleTagSheet'
import type { TaggedFendle } from './noteTags'

export type FilingSheet =
  | { kind: 'fendle'; fendle: TaggedFendle }
  | { kind: 'move'; from: TaggedFendle }
  | { kind: 'choose' }

type Props = {
  noteId: NoteId
  currentIds: readonly FendleId[]
  isGuess: boolean
  sheet: FilingSheet | null
  onSheet(sheet: FilingSheet | null): void
  onKeep(): void
  /** Called with the complete list of fendles that the note should be on. */
  onChange(ids: readonly string[]): Promise<void>
}

export function NoteFilingSheets({ noteId, currentIds, sheet, onSheet, ...props }: Props) {
  const { isGuess, onKeep, onChange } = props
  const close = () => onSheet(null)
  const without = (fendle: TaggedFendle) => currentIds.filter((id) => id !== fendle.id)

  function act(choice: TagChoice, fendle: TaggedFendle): void {
    close()
    if (choice === 'keep') onKeep()
    else if (choice === 'remove') void onChange(without(fendle))
    else if (choice === 'open') afterSheetDismissed(() => openFendle(fendle.id))
    else afterSheetDismissed(() => onSheet({ kind: 'move', from: fendle }))
  }
  function choose(ids: string[]): void {
    close()
    void onChange(ids)
  }
  function moveTo(id: string): void {
    close()
    if (sheet?.kind === 'move') void onChange([...without(sheet.from), id])
  }

  const leaving = sheet?.kind === 'move' ? [{ fendleId: sheet.from.id, onlyHere: true }] : []
  return (
    <>
      <FendleTagSheet
        fendle={sheet?.kind === 'fendle' ? sheet.fendle : null}
        isGuess={isGuess}
        onChoose={act}
        onClose={close}
      />
      <ChooseFendlesSheet
        visible={sheet?.kind === 'choose'}
        noteIds={[noteId]}
        currentIds={currentIds}
        onDone={choose}
        onClose={close}
      />
      <MoveToFendleSheet
        visible={sheet?.kind === 'move'}
        noteIds={[noteId]}
        currentIds={currentIds}
        leaving={leaving}
        onMove={moveTo}
        onClose={close}
      />
    </>
  )
}
