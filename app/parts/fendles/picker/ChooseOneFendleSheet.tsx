import type { FendleId } from '@fendles/core/ids/recordId'
import { FendlePicker } from './FendlePicker'
import { FendlePickerSheet, type PickerSheetProps } from './FendlePickerSheet'
import { useNewFendle } from './useNewFendle'

type Props = {
  currentId: FendleId | null
  onPick(id: FendleId | null): void
}

/** For events, which are on at most one fendle. */
export function ChooseOneFendleSheet({ visible, onClose, ...choice }: Props & PickerSheetProps) {
  return (
    <FendlePickerSheet visible={visible} onClose={onClose}>
      <ChooseOneFendle {...choice} />
    </FendlePickerSheet>
  )
}

function ChooseOneFendle({ currentId, onPick }: Props) {
  return (
    <FendlePicker
      title="Fendle"
      action={currentId === null ? undefined : { label: 'No fendle', onPress: () => onPick(null) }}
      noteIds={null}
      countedKind="event"
      currentIds={currentId === null ? [] : [currentId]}
      chosen={(id) => id === currentId}
      onPick={onPick}
      newFendle={useNewFendle(onPick)}
    />
  )
}
