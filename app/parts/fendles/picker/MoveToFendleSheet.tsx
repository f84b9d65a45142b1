import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { SheetButtons } from '@fendles/design/sheets/SheetButtons'
import { useState } from 'react'
import { FendlePicker } from './FendlePicker'
import { FendlePickerSheet, type PickerSheetProps } from './FendlePickerSheet'
import { type Consequence, PickerConfirm } from './PickerConfirm'
import { useNewFendle } from './useNewFendle'
import { usePlannedAccessLine, useReadPlannedAccess } from './usePlannedAccessLine'

type Props = {
  noteIds: readonly NoteId[]
  currentIds: readonly FendleId[]
  /** The fendles the notes are removed from. With `onlyHere`, the notes stay on nested fendles. */
  leaving: readonly FendleScope[]
  onMove(id: FendleId): void
  /** Describes the move. The person then has to confirm it, even if nobody gains or loses access. */
  confirm?(id: FendleId): Consequence
}

/** A tap moves the notes, unless that has to be confirmed first. */
export function MoveToFendleSheet({ visible, onClose, ...move }: Props & PickerSheetProps) {
  return (
    <FendlePickerSheet visible={visible} onClose={onClose}>
      <MoveToFendle {...move} />
    </FendlePickerSheet>
  )
}

function MoveToFendle({ leaving, onMove, confirm, ...picker }: Props) {
  const { noteIds, currentIds } = picker
  /** The chosen fendle that hasn't been confirmed yet. */
  const [destination, setDestination] = useState<FendleId | null>(null)
  const filingOn = (id: FendleId) => ({ noteIds, added: [id], leaving })
  const access = usePlannedAccessLine(destination === null ? null : filingOn(destination))
  const readPlannedAccess = useReadPlannedAccess()

  async function move(id: FendleId): Promise<void> {
    if (confirm || (await readPlannedAccess(filingOn(id))) !== null) setDestination(id)
    else onMove(id)
  }
  const pick = (id: FendleId) => void move(id)
  return (
    <FendlePicker
      title="Move to"
      chosen={(id) => (destination === null ? currentIds.includes(id) : id === destination)}
      onPick={pick}
      newFendle={useNewFendle(pick)}
      {...picker}
    >
      {destination !== null && (
        <>
          <PickerConfirm {...confirm?.(destination)} accessChange={access ?? null} />
          <SheetButtons
            sheetVariant="editor"
            buttons={[{ label: 'Move', onPress: () => onMove(destination) }]}
          />
        </>
      )}
    </FendlePicker>
  )
}
