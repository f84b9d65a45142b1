import type { MapRegion } from '@fendles/core/places/mapRegion'
import type { ReactNode, Ref } from 'react'
import type { MapType } from './mapType'

export type MapSize = { width: number; height: number }

export type Covered = { top: number; bottom: number }
export const NOT_COVERED: Covered = { top: 0, bottom: 0 }

export type MapStart =
  /** Shows the whole region in the part that isn't covered. */
  | { fit: MapRegion }
  /** The exact region of the whole map when it was last closed. */
  | { whole: MapRegion }

export type MapView = {
  /** The part of the map that isn't covered, and its size. */
  region: MapRegion
  size: MapSize
  whole: MapRegion
}

export type MapHandle = {
  /** Moves the map so that the whole region is visible in the part that isn't covered. */
  show(region: MapRegion): void
}

export type MapCanvasProps = {
  ref?: Ref<MapHandle>
  /** The initial position. Later, only the person and `show` move the map. */
  start: MapStart
  mapType?: MapType
  /** The map ignores touches. */
  isStill?: boolean
  /** How much of the map is covered by other elements. */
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
  /** Without it, the marker ignores touches. */
  onPress?(): void
  /** Markers with higher values are drawn on top. */
  layer?: number
  /** Must change whenever the marker looks different, because phones cache its image. */
  imageKey: string
  /** Centred on the position. */
  children: ReactNode
}
