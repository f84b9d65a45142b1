import type { Map as Leaflet } from 'leaflet'
import { createContext } from 'react'

export type ShownMap = {
  leaflet: Leaflet
  /** Whether the last touch dragged the map. */
  isDragged(): boolean
}

export const LeafletContext = createContext<ShownMap | null>(null)
