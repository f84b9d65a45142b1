import {
  type ReportEdits,
  useReportEdits,
  useUnsavedEdits,
} from '@fendles/app/base/frame/useUnsavedEdits'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { SheetButtons } from '@fendles/design/sheets/SheetButtons'
import { useState } from 'react'
import { FendlePicker } from './FendlePicker'
import { FendlePickerSheet, type PickerSheetProps } from './FendlePickerSheet'
import { PickerConfirm } from './PickerConfirm'
import { useFinishWhenChecked } from './useFinishWhenChecked'
import { useNewFendle } from './useNewFendle'
import { usePlannedAccessLine } from './usePlannedAccessLine'

type Props = {
  /** The notes to file, saved or not. Null if the fendles are for a thing or a filter. */
  noteIds: readonly NoteId[] | null
  countedKind?: ThingKind
  currentIds: readonly FendleId[]
  /** If several items are being filed, the fendles that only some of them are on. */
  partlyIds?: readonly FendleId[]
  onDone(ids: FendleId[], removed: FendleId[]): void
}

/** For choosing any number of fendles. */
export function ChooseFendlesSheet({ visible, onClose, ...choice }: Props & PickerSheetProps) {
  const { hasEdits, onEdits, discardAfterAsking } = useUnsavedEdits()
  return (
    <FendlePickerSheet
      visible={visible}
      busy={hasEdits}
      onClose={() => discardAfterAsking(onClose)}
    >
      <ChooseFendles {...choice} onEdits={onEdits} />
    </FendlePickerSheet>
  )
}

function ChooseFendles({ onDone, onEdits, ...picker }: Props & { onEdits: ReportEdits }) {
  const { noteIds, currentIds, partlyIds } = picker
  // Contains only what the person has changed here, because `currentIds` can change while the sheet is open.
  const [ticks, setTicks] = useState<ReadonlyMap<FendleId, boolean>>(new Map())
  const isChosen = (id: FendleId) => ticks.get(id) ?? currentIds.includes(id)
  const isPartly = (id: FendleId) => !ticks.has(id) && partlyIds?.includes(id)
  const toggle = (id: FendleId) => setTicks((earlier) => new Map(earlier).set(id, !isChosen(id)))
  const newFendle = useNewFendle(toggle)

  const chosen = [...new Set([...currentIds, ...ticks.keys()])].filter(isChosen)
  const added = chosen.filter((id) => !currentIds.includes(id))
  const removed = [...currentIds, ...(partlyIds ?? [])].filter((id) => ticks.get(id) === false)
  useReportEdits(added.length + removed.length > 0, onEdits)
  const leaving = removed.map((fendleId) => ({ fendleId, onlyHere: true }))
  const access = usePlannedAccessLine(
    noteIds && ticks.size > 0 ? { noteIds, added, leaving } : null,
  )
  const done = useFinishWhenChecked(access, () => onDone(chosen, removed))
  return (
    <FendlePicker
      title="Fendles"
      multiple
      chosen={(id) => (isPartly(id) ? 'some' : isChosen(id))}
      onPick={toggle}
      newFendle={newFendle}
      {...picker}
    >
      <PickerConfirm
        body={
          partlyIds && added.length > 0 ? 'They keep the fendles they already have.' : undefined
        }
        accessChange={access ?? null}
      />
      <SheetButtons
        sheetVariant="editor"
        buttons={[
          {
            label: 'Done',
            enabled: !newFendle.isCreating && !done.isWaiting,
            onPress: done.finish,
          },
        ]}
      />
    </FendlePicker>
  )
}
