import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { divIcon, Marker } from 'leaflet'
import { useContext, useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { StyleSheet, View } from 'react-native'
import { LeafletContext } from './leafletContext.web'
import type { MapMarkProps } from './mapCanvasProps'

/** React renders the marker's content, because Leaflet would insert its text as HTML. */
export function MapMark({ lat, lng, label, onPress, layer = 0, children }: MapMarkProps) {
  const mapContext = useContext(LeafletContext)
  const map = mapContext?.leaflet
  const [element] = useState(() => document.createElement('div'))
  useEffect(() => {
    if (!map) return
    // The world map repeats horizontally. The marker is shown where its place is closest to the centre.
    const nearest = () => lng + 360 * Math.round((map.getCenter().lng - lng) / 360)
    const icon = divIcon({ html: element, className: '', iconSize: [0, 0] })
    const marker = new Marker([lat, nearest()], {
      icon,
      interactive: false,
      keyboard: false,
      zIndexOffset: layer * 10_000,
    }).addTo(map)
    const follow = () => {
      if (marker.getLatLng().lng !== nearest()) marker.setLatLng([lat, nearest()])
    }
    map.on('moveend', follow)
    return () => {
      map.off('moveend', follow)
      marker.remove()
    }
  }, [map, element, lat, lng, layer])

  if (!onPress) {
    return createPortal(
      <View aria-label={label} role="img" style={styles.mark}>
        {children}
      </View>,
      element,
    )
  }
  const press = () => {
    // When the map is dragged, the marker moves with the finger and would register a tap.
    if (!mapContext?.isDragged()) onPress()
  }
  return createPortal(
    <View style={styles.mark}>
      <PlainPressable target="glyph" aria-label={label} onPress={press} style={styles.pressable}>
        {children}
      </PlainPressable>
    </View>,
    element,
  )
}

const styles = StyleSheet.create({
  mark: { position: 'absolute', transform: [{ translateX: '-50%' }, { translateY: '-50%' }] },
  pressable: { pointerEvents: 'auto' },
})
