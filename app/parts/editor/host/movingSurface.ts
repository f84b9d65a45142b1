import { createContext, type RefObject } from 'react'
import type { HostInstance } from 'react-native'
import type { DerivedValue } from 'react-native-reanimated'

/**
 * A surface that moves over the screens, and what is to be known of it on every frame. The editor
 * page isn't in it, and goes along by these values alone.
 */
export type MovingSurface = {
  /** Fills the window when it hasn't moved. Rooms are measured in it, whatever it does meanwhile. */
  view: RefObject<HostInstance | null>
  /** How far it lies below its own place, in points. */
  shift: DerivedValue<number>
  /** Where on the window something else begins to cover it. */
  coveredFrom: DerivedValue<number>
  opacity: DerivedValue<number>
  /** Whether it leaves the touches to the screen below. */
  isUntouchable: DerivedValue<boolean>
  /** How much of the room shows at most while a sheet covers its foot; null where nothing does. */
  visibleHeight: number | null
}

/** Null on screens, which stand still while one writes. */
export const MovingSurfaceContext = createContext<MovingSurface | null>(null)
