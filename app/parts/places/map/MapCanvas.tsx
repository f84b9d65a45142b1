import { type MapRegion, sanitizeMapRegion } from '@fendles/core/places/mapRegion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import MapView from 'react-native-maps'
import { HAS_PHONE_MAP } from './hasPhoneMap'
import { MapMissing } from './MapMissing'
import { type MapCanvasProps, type MapSize, NOT_COVERED } from './mapCanvasProps'
import { uncoveredRegion, wholeRegion } from './uncoveredRegion'

const MOVE_MS = 350

export function MapCanvas(props: MapCanvasProps) {
  const [size, setSize] = useState<MapSize | null>(null)
  if (!HAS_PHONE_MAP) return <MapMissing />
  return (
    <View style={styles.fill} onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>
      {size && <MeasuredMap {...props} size={size} />}
    </View>
  )
}

function MeasuredMap({ size, ...props }: MapCanvasProps & { size: MapSize }) {
  const { ref, start, mapType = 'standard', isStill = false, label } = props
  const { top, bottom } = props.covered ?? NOT_COVERED
  const { mode } = useTheme()
  const map = useRef<MapView>(null)
  const room = { top, bottom, height: size.height }
  const [whole, setWhole] = useState(() =>
    'fit' in start ? wholeRegion(start.fit, room) : start.whole,
  )
  useImperativeHandle(ref, () => ({
    show: (region) => map.current?.animateToRegion(wholeRegion(region, room), MOVE_MS),
  }))
  const settle = useEffectEvent((mapRegion: MapRegion) => {
    const height = size.height - top - bottom
    if (height <= 0) return
    const region = uncoveredRegion(mapRegion, room)
    props.onSettle?.({ region, size: { width: size.width, height }, whole: mapRegion })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the size and the covered part change the visible region
  useEffect(() => settle(whole), [whole, size, top, bottom])
  return (
    <MapView
      ref={map}
      style={styles.fill}
      accessibilityLabel={label}
      initialRegion={whole}
      mapType={mapType}
      userInterfaceStyle={mode}
      liteMode={isStill}
      pointerEvents={isStill ? 'none' : 'auto'}
      rotateEnabled={false}
      pitchEnabled={false}
      toolbarEnabled={false}
      onRegionChangeComplete={(region) => setWhole(sanitizeMapRegion(region))}
      onPress={({ nativeEvent }) => {
        if (nativeEvent.action !== 'marker-press') props.onPress?.()
      }}
    >
      {props.children}
    </MapView>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
