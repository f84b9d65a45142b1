import type { Map as Leaflet } from 'leaflet'
import { createContext } from 'react'

export type ShownMap = {
  leaflet: Leaflet
  /** The finger that is still down, or was just lifted, moved the map. */
  isDragged(): boolean
}

/** The map on which marks stand. */
export const LeafletContext = createContext<ShownMap | null>(null)
