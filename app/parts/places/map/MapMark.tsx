import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect, useState } from 'react'
import { Marker } from 'react-native-maps'
import type { MapMarkProps } from './mapCanvasProps'

const CENTRED_ANCHOR = { x: 0.5, y: 0.5 }
/** Long enough to be drawn. After that the map keeps a picture of the mark, as many live ones are slow. */
const DRAWING_MS = 80

/** Stands on a point of the map. */
export function MapMark({ lat, lng, label, onPress, layer = 0, children, ...mark }: MapMarkProps) {
  // Every mark takes its colours from the theme.
  const look = `${useTheme().mode}:${mark.look}`
  const [drawnLook, setDrawnLook] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setDrawnLook(look), DRAWING_MS)
    return () => clearTimeout(timer)
  }, [look])
  return (
    <Marker
      coordinate={{ latitude: lat, longitude: lng }}
      anchor={CENTRED_ANCHOR}
      zIndex={layer}
      accessibilityLabel={label}
      tracksViewChanges={drawnLook !== look}
      stopPropagation
      onPress={onPress}
    >
      {children}
    </Marker>
  )
}
