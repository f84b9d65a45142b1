import type { MapRegion } from '@fendles/core/places/mapRegion'
import type { ReactNode, Ref } from 'react'
import type { MapType } from './mapType'

export type MapSize = { width: number; height: number }

/** How much of the map is covered by other elements, such as a sheet. */
export type Covered = { top: number; bottom: number }
export const NOT_COVERED: Covered = { top: 0, bottom: 0 }

export type MapStart =
  /** Shows the whole region in the part of the map that isn't covered. */
  | { fit: MapRegion }
  /** The region of the whole map, including covered parts. */
  | { whole: MapRegion }

export type MapView = {
  /** The region in the part of the map that isn't covered. */
  region: MapRegion
  /** The size of the part that isn't covered. */
  size: MapSize
  /** The region of the whole map, including covered parts. */
  whole: MapRegion
}

export type MapHandle = {
  /** Moves the map so that the whole region is visible in the part that isn't covered. */
  show(region: MapRegion): void
}

export type MapCanvasProps = {
  ref?: Ref<MapHandle>
  /** The initial position. Changing it later doesn't move the map. */
  start: MapStart
  mapType?: MapType
  /** The map ignores touches. */
  isStill?: boolean
  covered?: Covered
  /** Describes the map for screen readers. */
  label: string
  /** Called with the visible region at first, and whenever the map has stopped moving. */
  onSettle?(view: MapView): void
  /** Called for a tap on the map, but not on a marker. */
  onPress?(): void
  /** `MapMark`s. */
  children?: ReactNode
}

export type MapMarkProps = {
  lat: number
  lng: number
  label: string
  onPress?(): void
  /** Markers with higher values are drawn on top. */
  layer?: number
  /** Must change whenever the marker looks different, because phones cache its image. */
  imageKey: string
  /** Centred on the position. */
  children: ReactNode
}
