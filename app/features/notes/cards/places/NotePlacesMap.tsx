import { MapCanvas } from '@fendles/app/parts/places/map/MapCanvas'
import { MapMark } from '@fendles/app/parts/places/map/MapMark'
import { MapErrorBoundary } from '@fendles/app/parts/places/map/MapMissing'
import type { MapSize } from '@fendles/app/parts/places/map/mapCanvasProps'
import { useMapType } from '@fendles/app/parts/places/map/useMapType'
import { groupNearbyPoints } from '@fendles/core/places/groupNearbyPoints'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { type ComponentProps, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { NumberedPin } from './NumberedPin'
import { noteMapRegion } from './noteMapRegion'
import type { NotePlacePoint } from './notePlaces'

/** `label` is the text on the pin: the place's number, or empty if the note has no list of places. */
export type MapPoint = Coordinates & { id: string; name: string; label: string }

export function mapPointsOf(points: readonly NotePlacePoint[]): MapPoint[] {
  return points.map(({ lat, lng, place, number }) => {
    return { lat, lng, id: place.thingId, name: place.name, label: String(number) }
  })
}

type Props = Pick<
  ComponentProps<typeof MapCanvas>,
  'ref' | 'isStill' | 'covered' | 'onSettle' | 'onPress'
> & {
  points: readonly MapPoint[]
  selectedId?: string | null
  onSelect?(id: string): void
}

export function NotePlacesMap({ points, selectedId = null, onSelect, ...map }: Props) {
  const { mapType } = useMapType()
  const [size, setSize] = useState<MapSize | null>(null)
  const [attempt, setAttempt] = useState(1)
  const fitted = size && noteMapRegion(points, size)
  return (
    <View style={styles.fill} onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>
      {fitted && (
        <MapErrorBoundary
          key={attempt}
          surface="NotePlacesMap"
          fallback={<NotDrawn onReload={map.isStill ? null : () => setAttempt(attempt + 1)} />}
        >
          <MapCanvas
            {...map}
            // A static map can't move when a place is added or changed, so it is created again.
            key={map.isStill ? points.map(({ lat, lng }) => `${lat},${lng}`).join() : 'moves'}
            start={{ fit: fitted }}
            mapType={mapType}
            label="Map of this note’s places"
          >
            {groupNearbyPoints(points).map((spot) => (
              <SpotMark key={spot[0]?.id} spot={spot} selectedId={selectedId} onSelect={onSelect} />
            ))}
          </MapCanvas>
        </MapErrorBoundary>
      )}
    </View>
  )
}

type SpotProps = { spot: readonly MapPoint[] } & Pick<Props, 'selectedId' | 'onSelect'>

/** If several places share a spot, each press selects the next one. */
function SpotMark({ spot, selectedId, onSelect }: SpotProps) {
  const chosen = spot.findIndex(({ id }) => id === selectedId)
  const shown = spot[Math.max(0, chosen)]
  const next = spot[(chosen + 1) % spot.length]
  if (!shown || !next) return null
  const label = spot.length > 1 ? `${shown.label}+` : shown.label
  return (
    <MapMark
      lat={shown.lat}
      lng={shown.lng}
      label={spot.length > 1 ? `${spot.length} places here` : shown.name}
      layer={chosen === -1 ? 0 : 1}
      imageKey={`${label}:${chosen !== -1}`}
      onPress={onSelect && (() => onSelect(next.id))}
    >
      <NumberedPin label={label} selected={chosen !== -1} />
    </MapMark>
  )
}

function NotDrawn({ onReload }: { onReload: (() => void) | null }) {
  const { secondary, well } = useTheme().color
  return (
    <View style={[styles.fill, styles.notDrawn, { backgroundColor: well }]}>
      <AppText type="callout" color={secondary}>
        The map didn’t draw.
      </AppText>
      {onReload && <TextButton label="Reload map" onPress={onReload} />}
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  notDrawn: { alignItems: 'center', justifyContent: 'center', padding: space.s4, gap: space.s2 },
})
