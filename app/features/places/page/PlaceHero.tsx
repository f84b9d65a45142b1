import { openMap } from '@fendles/app/base/frame/navigation/openMap'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { MapCanvas } from '@fendles/app/parts/places/map/MapCanvas'
import { MapMark } from '@fendles/app/parts/places/map/MapMark'
import { MapErrorBoundary } from '@fendles/app/parts/places/map/MapMissing'
import { PinMark } from '@fendles/app/parts/places/map/PinMark'
import { regionAround } from '@fendles/app/parts/places/map/surroundings'
import { useMapType } from '@fendles/app/parts/places/map/useMapType'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  placeId: ThingId
  name: string
  subtype: string | null
  point: Coordinates
  colour: string | null
  isVisited: boolean
}

export function PlaceHero({ placeId, name, subtype, point, colour, isVisited }: Props) {
  const { mapType } = useMapType()
  const form = isVisited ? 'visited' : 'place'
  return (
    <PlainPressable
      target="chip"
      onPress={() => openMap({ placeId })}
      aria-label={`Show ${name} on the map`}
      testID="place-hero"
      style={[documentStyles.margins, styles.frame]}
    >
      <MapErrorBoundary surface="PlaceHeroMap">
        <MapCanvas
          // A static map can't move, so it is created again when the place's location changes.
          key={`${point.lat},${point.lng}`}
          isStill
          start={{ fit: regionAround(point) }}
          mapType={mapType}
          label={`Map of ${name}`}
        >
          <MapMark {...point} label={name} imageKey={[form, subtype, colour].join()}>
            <PinMark form={form} colour={colour} subtype={subtype} label={name} />
          </MapMark>
        </MapCanvas>
      </MapErrorBoundary>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  frame: { height: 180, borderRadius: radius.lg, overflow: 'hidden', marginBottom: space.s4 },
})
