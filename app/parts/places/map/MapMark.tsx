import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect, useState } from 'react'
import { Marker } from 'react-native-maps'
import type { MapMarkProps } from './mapCanvasProps'

const CENTRED_ANCHOR = { x: 0.5, y: 0.5 }
/** After this time the map uses a static image of the marker, because many live views are slow. */
const DRAWING_MS = 80

export function MapMark({ lat, lng, label, onPress, layer = 0, children, ...mark }: MapMarkProps) {
  // Includes the theme, because markers use its colours.
  const imageKey = `${useTheme().mode}:${mark.imageKey}`
  const [drawnKey, setDrawnKey] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setDrawnKey(imageKey), DRAWING_MS)
    return () => clearTimeout(timer)
  }, [imageKey])
  return (
    <Marker
      coordinate={{ latitude: lat, longitude: lng }}
      anchor={CENTRED_ANCHOR}
      zIndex={layer}
      accessibilityLabel={label}
      tracksViewChanges={drawnKey !== imageKey}
      stopPropagation
      onPress={onPress}
    >
      {children}
    </Marker>
  )
}
