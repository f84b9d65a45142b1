import type { FendleId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { FendlePicker } from './FendlePicker'
import { FendlePickerSheet, type PickerSheetProps } from './FendlePickerSheet'
import { useNewFendle } from './useNewFendle'

type Props = {
  countedKind: ThingKind
  currentId: FendleId | null
  onPick(id: FendleId | null): void
}

/** For things that are on at most one fendle. */
export function ChooseOneFendleSheet({ visible, onClose, ...choice }: Props & PickerSheetProps) {
  return (
    <FendlePickerSheet visible={visible} onClose={onClose}>
      <ChooseOneFendle {...choice} />
    </FendlePickerSheet>
  )
}

function ChooseOneFendle({ countedKind, currentId, onPick }: Props) {
  return (
    <FendlePicker
      title="Fendle"
      action={currentId === null ? undefined : { label: 'No fendle', onPress: () => onPick(null) }}
      noteIds={null}
      countedKind={countedKind}
      currentIds={currentId === null ? [] : [currentId]}
      chosen={(id) => id === currentId}
      onPick={onPick}
      newFendle={useNewFendle(onPick)}
    />
  )
}
