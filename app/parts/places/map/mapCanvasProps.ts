import type { MapRegion } from '@fendles/core/places/mapRegion'
import type { ReactNode, Ref } from 'react'
import type { MapType } from './mapType'

export type MapSize = { width: number; height: number }

export type Covered = { top: number; bottom: number }
export const NOT_COVERED: Covered = { top: 0, bottom: 0 }

export type MapStart =
  /** All of the region, clear of what lies over the map. */
  | { fit: MapRegion }
  /** What the whole map showed when it was left, under all that lies over it. */
  | { whole: MapRegion }

export type MapView = {
  /** The part that nothing covers, and how large that is. */
  region: MapRegion
  size: MapSize
  whole: MapRegion
}

export type MapHandle = {
  /** Moves the map until it shows all of the region, clear of what lies over it. */
  show(region: MapRegion): void
}

export type MapCanvasProps = {
  ref?: Ref<MapHandle>
  /** What shows first. From then on, people and `show` move the map. */
  start: MapStart
  mapType?: MapType
  /** A picture: it takes no touches. */
  isStill?: boolean
  /** How much of the map lies under something else. */
  covered?: Covered
  /** Says what the map is of. */
  label: string
  /** Tells what shows, at first and whenever the map has come to rest. */
  onSettle?(view: MapView): void
  /** The ground was pressed, beside all marks. */
  onPress?(): void
  /** `MapMark`s. */
  children?: ReactNode
}

export type MapMarkProps = {
  lat: number
  lng: number
  label: string
  /** Without it, the mark takes no touches. */
  onPress?(): void
  /** What is higher covers the others. */
  layer?: number
  /** Another text whenever the mark looks different: phones keep a picture of it. */
  look: string
  /** Stands with its middle on the point. */
  children: ReactNode
}
