import { computeInitialRegion } from '@fendles/core/places/mapRegion'
import { count } from '@fendles/core/wording/count'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { MapCanvas } from '../../parts/places/map/MapCanvas'
import { MapMark } from '../../parts/places/map/MapMark'
import { MapErrorBoundary } from '../../parts/places/map/MapMissing'
import { withSurroundings } from '../../parts/places/map/surroundings'
import type { BlockPin } from './noteBlockContent'

const DOT = 8

export function NoteBlockLiveMap({ pins }: { pins: readonly BlockPin[] }) {
  const { ink, card } = useTheme().color
  return (
    <MapErrorBoundary surface="NoteBlockLiveMap">
      <MapCanvas
        isStill
        start={{ fit: withSurroundings(computeInitialRegion(pins)) }}
        label={`Map of ${count(pins.length, 'place')}`}
      >
        {pins.map(({ key, name, lat, lng }) => (
          <MapMark key={key} lat={lat} lng={lng} label={name} imageKey="dot">
            <View style={[styles.dot, { backgroundColor: ink, borderColor: card }]} />
          </MapMark>
        ))}
      </MapCanvas>
    </MapErrorBoundary>
  )
}

const styles = StyleSheet.create({
  dot: { width: DOT, height: DOT, borderRadius: DOT / 2, borderWidth: 1.5 },
})
