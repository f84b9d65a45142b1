import { MAP_TYPE_LABEL, type MapType } from '@fendles/app/parts/places/map/mapType'
import { HeaderControl } from '@fendles/design'
import { MapStyleIcon } from '@fendles/design/glyphs/icons'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useState } from 'react'

type Props = {
  offered: readonly MapType[]
  chosen: MapType
  onPick(type: MapType): void
}

export function MapStyleControl({ offered, chosen, onPick }: Props) {
  const [isOpen, setOpen] = useState(false)
  if (offered.length < 2) return null
  return (
    <>
      <HeaderControl
        glyph={MapStyleIcon}
        label="Map style"
        onPress={() => setOpen(true)}
        testID="map-style"
      />
      <ChoiceSheet
        visible={isOpen}
        title="Map style"
        choices={offered.map((value) => ({ value, label: MAP_TYPE_LABEL[value] }))}
        chosen={chosen}
        onPick={(type) => {
          onPick(type)
          setOpen(false)
        }}
        onClose={() => setOpen(false)}
        testID="map-style-sheet"
      />
    </>
  )
}
