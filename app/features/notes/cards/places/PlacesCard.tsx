import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { canOpenInMaps, openPlaceInMaps } from '@fendles/app/parts/places/openInMaps'
import { hasResolvedCoords } from '@fendles/core/places/mapRegion'
import { AppText } from '@fendles/design'
import { PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { CardRow } from '../kit/CardRow'
import { PeekRow } from '../kit/PeekRow'
import type { NoteCardProps } from '../noteCardProps'
import { NamedThingCard } from '../things/NamedThingCard'
import { useNoteThings } from '../things/useNoteThings'
import { type MapPoint, mapPointsOf, NotePlacesMap } from './NotePlacesMap'
import { NumberedPin } from './NumberedPin'
import { notePlaces } from './notePlaces'
import { useOwnPlace } from './useOwnPlace'

export function PlacesCard(props: NoteCardProps) {
  const { noteId } = props
  const things = useNoteThings(noteId)
  const notePlace = useOwnPlace(noteId, things)
  const { points } = notePlaces(things)
  if (notePlace) {
    const open = canOpenInMaps(notePlace) ? () => openPlaceInMaps(notePlace) : undefined
    const point = hasResolvedCoords(notePlace) && { lat: notePlace.lat, lng: notePlace.lng }
    return (
      <>
        {point && (
          <StaticMap
            points={[{ ...point, id: noteId, name: notePlace.name, label: '' }]}
            onPress={open}
          />
        )}
        <NotePlaceRow name={notePlace.name} address={notePlace.formattedAddress} onPress={open} />
      </>
    )
  }
  const openMap = () => openPage({ pathname: '/note/[id]/places', params: { id: noteId } })
  return (
    <>
      {points.length > 0 && <StaticMap points={mapPointsOf(points)} onPress={openMap} />}
      <NamedThingCard
        {...props}
        kind="place"
        leadOf={({ thing: { saved } }) => {
          const point = points.find(({ place }) => place.thingId === saved?.thingId)
          return point ? <NumberedPin label={String(point.number)} /> : <HollowPin />
        }}
      />
    </>
  )
}

type StaticMapProps = { points: readonly MapPoint[]; onPress: (() => void) | undefined }

/** A map that can be tapped but not dragged, because dragging moves the cards. */
function StaticMap({ points, onPress }: StaticMapProps) {
  return (
    <PeekRow>
      <PlainPressable
        target="still"
        onPress={onPress}
        aria-label="Map of this note’s places"
        testID="note-map"
        style={styles.map}
      >
        <NotePlacesMap points={points} isStill />
      </PlainPressable>
    </PeekRow>
  )
}

type NotePlaceProps = { name: string; address: string | null; onPress: (() => void) | undefined }

/** The place that the note is about, or where it was written. */
function NotePlaceRow({ name, address, onPress }: NotePlaceProps) {
  const { secondary } = useTheme().color
  const about = address === name ? null : address
  return (
    <CardRow
      label={about ? `${name}, ${about}` : name}
      lead={<HollowPin />}
      onPress={onPress}
      last
      testID="own-place"
    >
      <AppText type="subhead" numberOfLines={2}>
        {name}
      </AppText>
      {about && (
        <AppText type="footnote" color={secondary} numberOfLines={1}>
          {about}
        </AppText>
      )}
    </CardRow>
  )
}

/** Shown in front of a place that has no number on the map. */
function HollowPin() {
  const { secondary, hairlineOnCard } = useTheme().color
  return (
    <View style={[styles.hollow, { borderColor: hairlineOnCard }]}>
      <PlacesKindIcon color={secondary} size={icon.mark} />
    </View>
  )
}

const styles = StyleSheet.create({
  map: { height: 200, marginHorizontal: layout.cardPadding, borderRadius: 12, overflow: 'hidden' },
  hollow: {
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
