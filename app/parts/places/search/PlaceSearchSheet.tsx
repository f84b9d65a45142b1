import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { getCoordsIfGranted, lastPosition } from '@fendles/app/base/platform/position/position'
import { savedPlacesFoundRead } from '@fendles/client/reads/places/placesFound'
import { saveMapPlace } from '@fendles/client/writes/things/places'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { givesOnlyPosition, type PlaceSearchResult } from '@fendles/core/wire/placeSearch'
import { AppText, SheetShell } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { TextButton } from '@fendles/design/controls/TextButton'
import { grid } from '@fendles/design/grid'
import { useAnnounceResults } from '@fendles/design/messages/useAnnounceResults'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { PlaceHitRow } from './PlaceHitRow'
import {
  biasLine,
  offersAreaSearch,
  otherBiasLabel,
  PLACE_SEARCH_COPY,
  pointToSearchAround,
  type SearchBias,
} from './placeSearchState'
import { usePlaceSearch } from './usePlaceSearch'

type SearchProps = {
  title: string
  initialQuery?: string
  /** The centre of the map behind the sheet. */
  mapCentre?: Coordinates | null
  /** The fendles on which new places are filed. */
  fendles?: readonly FendleId[]
  /** A saved place whose position the person is looking for. */
  locating?: { placeId: ThingId; onPick(hit: PlaceSearchResult): void }
  onSaved?(placeId: ThingId): void
  /** Called for a result that is shown as saved. */
  onOpen(placeId: ThingId): void
}

export function PlaceSearchSheet({
  visible,
  onClose,
  ...search
}: SearchProps & { visible: boolean; onClose(): void }) {
  return (
    // Fixed height, so that the sheet doesn't change size with the results.
    <AppSheet visible={visible} onClose={onClose} snapPoints={['85%']}>
      <PlaceSearch {...search} />
    </AppSheet>
  )
}

function PlaceSearch({
  title,
  initialQuery = '',
  mapCentre = null,
  fendles,
  locating,
  ...handlers
}: SearchProps) {
  const client = useClient()
  const { secondary } = useTheme().color
  const person = useSyncExternalStore(lastPosition.subscribe, lastPosition.get)
  const [typed, setTyped] = useState(initialQuery)
  const [bias, setBias] = useState<SearchBias>('person')
  useEffect(() => void getCoordsIfGranted(), [])
  const where = { person, mapCentre }
  const { results, state, isLooking, retry } = usePlaceSearch(
    typed,
    pointToSearchAround(bias, where),
  )
  // The results say which places are saved, but the person may have saved or deleted some of them since.
  const { data: savedPlaces } = useRead(savedPlacesFoundRead(results))

  const hits = results.filter(({ existingEntityId }) => existingEntityId !== locating?.placeId)
  const visibleHits = state === 'results' ? hits : []
  useAnnounceResults({
    count: visibleHits.length,
    isAnswered: !isLooking,
    searchKey: `${bias} ${typed}`,
  })
  const line = PLACE_SEARCH_COPY[state === 'results' && hits.length === 0 ? 'no-results' : state]

  function savedIdOf({ googlePlaceId, existingEntityId }: PlaceSearchResult): ThingId | null {
    // To locate a café, the person may pick its town. The town isn't shown as saved even if it is,
    // because tapping a saved place opens it instead of using its position.
    if (locating && givesOnlyPosition(googlePlaceId)) return null
    const same =
      savedPlaces.find(({ thingId }) => thingId === existingEntityId) ??
      savedPlaces.find((place) => place.googlePlaceId === googlePlaceId)
    return same?.thingId ?? null
  }

  async function save(hit: PlaceSearchResult): Promise<void> {
    const { name, googlePlaceId, lat, lng, formattedAddress } = hit
    const place = { name, googlePlaceId, lat, lng, formattedAddress, fendles }
    const saving = client.write(saveMapPlace, place)
    if (!(await succeedsOrShowsError(saving))) return
    handlers.onSaved?.(await saving)
  }

  const isPositionKnown = person !== null
  return (
    <SheetShell
      title={title}
      testID="place-search"
      pinned={
        <View style={styles.search}>
          <SearchField
            autoFocus
            value={typed}
            onChangeText={setTyped}
            placeholder="Name, address or coordinates"
            label="Search places"
            testID="place-search-field"
          />
          <View style={styles.bias}>
            <AppText type="footnote" color={secondary} style={styles.biasLine}>
              {biasLine(bias, isPositionKnown)}
            </AppText>
            {(bias === 'area' || offersAreaSearch(where)) && (
              <TextButton
                label={otherBiasLabel(bias, isPositionKnown)}
                inset={false}
                onPress={() => setBias(bias === 'area' ? 'person' : 'area')}
              />
            )}
          </View>
        </View>
      }
    >
      {visibleHits.map((hit) => {
        const savedId = savedIdOf(hit)
        return (
          <PlaceHitRow
            key={hit.existingEntityId ?? hit.googlePlaceId}
            hit={hit}
            isSaved={savedId !== null}
            label={locating ? 'Use' : 'Save'}
            onPress={() => {
              if (savedId) handlers.onOpen(savedId)
              else if (locating) locating.onPick(hit)
              else void save(hit)
            }}
          />
        )
      })}
      {line && (
        <AppText type="callout" color={secondary} aria-live="polite" style={styles.line}>
          {line}
        </AppText>
      )}
      {state === 'error' && <TextButton label="Try again" onPress={retry} />}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  search: { marginHorizontal: grid.margin, marginBottom: space.s2, gap: space.s2 },
  bias: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.s3 },
  biasLine: { flexGrow: 1 },
  line: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
