import { MAP_TYPE_LABEL, type MapType } from '@fendles/app/parts/places/map/mapType'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'

type Props = {
  visible: boolean
  offered: readonly MapType[]
  chosen: MapType
  onPick(type: MapType): void
  onClose(): void
}

export function MapStyleSheet({ offered, onPick, onClose, ...sheet }: Props) {
  return (
    <ChoiceSheet
      {...sheet}
      title="Map style"
      choices={offered.map((value) => ({ value, label: MAP_TYPE_LABEL[value] }))}
      onPick={(type) => {
        onPick(type)
        onClose()
      }}
      onClose={onClose}
      testID="map-style-sheet"
    />
  )
}
