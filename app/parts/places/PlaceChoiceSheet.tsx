import { unpackRows } from '@fendles/client/reads/packedRead'
import { type MappedPlace, mappedPlacesRead } from '@fendles/client/reads/places/placesOnMap'
import type { ThingId } from '@fendles/core/ids/recordId'
import { foldForMatch } from '@fendles/core/ids/textFolding'
import { placeAddressPart } from '@fendles/core/places/placeWording'
import { AppText, SheetShell } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { TextButton } from '@fendles/design/controls/TextButton'
import { PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { DenseRowTwoLine } from '@fendles/design/rows/DenseRowTwoLine'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRead } from '../../base/library/useRead'

type ChoiceProps = {
  onPick(placeId: ThingId): void
  /** Searches for a place that isn't saved yet, using the typed text. */
  onLookUp(typed: string): void
}

/** How many places are listed at once. Typing a name finds the others. */
const MAX_PLACES = 40

export function PlaceChoiceSheet({
  visible,
  onClose,
  ...choice
}: ChoiceProps & { visible: boolean; onClose(): void }) {
  return (
    // Fixed height, so that the sheet doesn't shrink during a search.
    <AppSheet visible={visible} onClose={onClose} snapPoints={['85%']}>
      <PlaceChoice {...choice} />
    </AppSheet>
  )
}

function PlaceChoice({ onPick, onLookUp }: ChoiceProps) {
  const { secondary } = useTheme().color
  const { data: places, isFetched } = useRead(mappedPlacesRead(), unpackRows<MappedPlace>)
  const [typed, setTyped] = useState('')
  const terms = foldForMatch(typed)
  const matches = places.filter(({ name, formattedAddress }) =>
    foldForMatch(`${name} ${formattedAddress ?? ''}`).includes(terms),
  )
  return (
    <SheetShell
      title="Place"
      testID="place-choice"
      pinned={
        <View style={styles.search}>
          <SearchField
            value={typed}
            onChangeText={setTyped}
            placeholder="Search your places"
            label="Search your places"
          />
        </View>
      }
    >
      {matches.slice(0, MAX_PLACES).map(({ id, name, formattedAddress }) => (
        <DenseRowTwoLine
          key={id}
          title={name}
          detail={placeAddressPart({ name, formattedAddress })}
          leading={<PlacesKindIcon color={secondary} size={icon.mark} />}
          onPress={() => onPick(id)}
          testID={`place-${id}`}
        />
      ))}
      {isFetched && matches.length === 0 && (
        <AppText type="callout" color={secondary} style={styles.line}>
          {terms === '' ? 'No saved places yet.' : 'None of your places match.'}
        </AppText>
      )}
      <TextButton label="Find a place" tone="accent" onPress={() => onLookUp(typed)} />
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  search: { marginHorizontal: grid.margin, marginBottom: space.s2 },
  line: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
