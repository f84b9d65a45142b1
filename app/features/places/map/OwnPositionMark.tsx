import { MapMark } from '@fendles/app/parts/places/map/MapMark'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

export function OwnPositionMark({ at }: { at: Coordinates }) {
  const { accent, card } = useTheme().color
  return (
    <MapMark {...at} label="You are here" imageKey="here">
      <View style={[styles.around, { backgroundColor: withAlpha(accent, 0.2) }]}>
        <View style={[styles.dot, { backgroundColor: accent, borderColor: card }]} />
      </View>
    </MapMark>
  )
}

const styles = StyleSheet.create({
  around: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: { width: 16, height: 16, borderRadius: 8, borderWidth: 2 },
})
