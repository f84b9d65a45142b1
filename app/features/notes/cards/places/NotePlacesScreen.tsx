import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useMaterial } from '@fendles/app/base/frame/chrome/useMaterial'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useRead } from '@fendles/app/base/library/useRead'
import type { MapHandle, MapView } from '@fendles/app/parts/places/map/mapCanvasProps'
import { type ThingOnNote, thingsOnNoteRead } from '@fendles/client/reads/things/thingsOnNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { canFitBetter } from '@fendles/core/places/fitPoints'
import { placeAddressPart } from '@fendles/core/places/placeWording'
import { AppText, EmptyState, HeaderControl } from '@fendles/design'
import { MapIcon, PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { ChevronGlyph } from '@fendles/design/rows/ChevronGlyph'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { type ComponentProps, type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useNoteThings } from '../things/useNoteThings'
import { mapPointsOf, NotePlacesMap } from './NotePlacesMap'
import { noteMapRegion } from './noteMapRegion'
import { type NotePlacePoint, notePlaces } from './notePlaces'

export function NotePlacesScreen({ noteId }: { noteId: NoteId }) {
  const canvas = useRef<MapHandle>(null)
  const [currentView, setCurrentView] = useState<MapView | null>(null)
  const [fittedView, setFittedView] = useState<MapView | null>(null)
  const isFitting = useRef(true)
  const { isFetched, isError, refetch } = useRead(thingsOnNoteRead(noteId))
  const { count, points, onMapLine } = notePlaces(useNoteThings(noteId))
  const canFit =
    currentView !== null &&
    fittedView !== null &&
    canFitBetter(points, currentView, fittedView.region)

  function settle(view: MapView): void {
    setCurrentView(view)
    if (isFitting.current) setFittedView(view)
    isFitting.current = false
  }

  function fitAll(): void {
    const region = currentView && noteMapRegion(points, currentView.size)
    if (!region) return
    isFitting.current = true
    canvas.current?.show(region)
  }

  return (
    <ScreenFrame
      testID="note-places"
      title="Places"
      eyebrow={onMapLine ?? undefined}
      back={{ pathname: '/note/[id]', params: { id: noteId } }}
      controls={
        canFit && (
          <HeaderControl glyph={MapIcon} label="Fit all" onPress={fitAll} testID="fit-all" />
        )
      }
      fills
    >
      {points.length > 0 ? (
        <PlacesMap ref={canvas} points={points} onSettle={settle} />
      ) : (
        <BelowHeader>
          <NoMap hasPlaces={count > 0} isFetched={isFetched} isError={isError} onRetry={refetch} />
        </BelowHeader>
      )}
    </ScreenFrame>
  )
}

type MapProps = Pick<ComponentProps<typeof NotePlacesMap>, 'ref' | 'onSettle'> & {
  points: readonly NotePlacePoint[]
}

function PlacesMap({ points, ...map }: MapProps) {
  const { top } = useFrameInsets()
  const material = useMaterial(HEADER_FADE)
  const { bottom } = useSafeAreaInsets()
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const selected = points.find(({ place }) => place.thingId === selectedId)?.place
  return (
    <View style={styles.fill}>
      <NotePlacesMap
        {...map}
        points={mapPointsOf(points)}
        selectedId={selectedId}
        covered={{ top, bottom: 0 }}
        onSelect={setSelectedId}
        onPress={() => setSelectedId(null)}
      />
      <View style={[styles.header, material, { height: top + HEADER_FADE }]} />
      {selected && (
        <View style={[styles.card, { bottom: bottom + space.s4 }]}>
          <SelectedPlace place={selected} />
        </View>
      )}
    </View>
  )
}

const HEADER_FADE = 16

function SelectedPlace({ place }: { place: ThingOnNote }) {
  const { card, hairlineOnCard, secondary, tertiary } = useTheme().color
  const address = placeAddressPart(place)
  return (
    <PlainPressable
      target="chip"
      onPress={() => openThing(place)}
      aria-label={address ? `${place.name}, ${address}` : place.name}
      testID="selected-place"
      style={[styles.selected, { backgroundColor: card, borderColor: hairlineOnCard }]}
    >
      <View style={styles.text}>
        <AppText type="name" numberOfLines={1}>
          {place.name}
        </AppText>
        {address && (
          <AppText type="footnote" color={secondary} numberOfLines={1}>
            {address}
          </AppText>
        )}
      </View>
      <ChevronGlyph color={tertiary} />
    </PlainPressable>
  )
}

function BelowHeader({ children }: { children: ReactNode }) {
  const { top } = useFrameInsets()
  return <View style={{ paddingTop: top }}>{children}</View>
}

type NoMapProps = { hasPlaces: boolean; isFetched: boolean; isError: boolean; onRetry(): void }

function NoMap({ hasPlaces, isFetched, isError, onRetry }: NoMapProps) {
  if (hasPlaces) {
    return <EmptyState glyph={PlacesKindIcon} headline="None of these places has a location" />
  }
  if (isError) {
    return (
      <EmptyState
        glyph={PlacesKindIcon}
        headline="Couldn’t load this note’s places"
        action={{ label: 'Try again', onPress: onRetry }}
      />
    )
  }
  return isFetched && <EmptyState glyph={PlacesKindIcon} headline="This note has no places yet" />
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  header: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
  card: { position: 'absolute', left: layout.gutter, right: layout.gutter },
  selected: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
    borderRadius: radius.lg,
    borderWidth: 1,
  },
  text: { flex: 1, gap: 2 },
})
