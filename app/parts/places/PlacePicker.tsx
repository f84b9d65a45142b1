import type { ThingId } from '@fendles/core/ids/recordId'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { PlaceChoiceSheet } from './PlaceChoiceSheet'
import { PlaceSearchSheet } from './search/PlaceSearchSheet'

type Props = { visible: boolean; onPick(placeId: ThingId): void; onClose(): void }

export function PlacePicker({ visible, onPick, onClose }: Props) {
  const [isLookingUp, setLookingUp] = useState(false)
  const [query, setQuery] = useState('')
  const pick = (placeId: ThingId) => {
    setLookingUp(false)
    onPick(placeId)
  }
  return (
    <>
      <PlaceChoiceSheet
        visible={visible}
        onPick={pick}
        onLookUp={(typed) => {
          setQuery(typed)
          onClose()
          afterSheetDismissed(() => setLookingUp(true))
        }}
        onClose={onClose}
      />
      <PlaceSearchSheet
        visible={isLookingUp}
        title="Find a place"
        initialQuery={query}
        onSaved={pick}
        onOpen={pick}
        onClose={() => setLookingUp(false)}
      />
    </>
  )
}
