import { createContext, type RefObject } from 'react'
import type { HostInstance } from 'react-native'
import type { DerivedValue } from 'react-native-reanimated'

/**
 * A surface that moves over the screens, such as a sheet. The editor page isn't inside it, so it uses these values to
 * move along on every frame.
 */
export type MovingSurface = {
  /**
   * Fills the window when it isn't moved. Positions are measured relative to it, so they don't depend on its
   * movement.
   */
  view: RefObject<HostInstance | null>
  /** How far the surface is moved down, in points. */
  shift: DerivedValue<number>
  /** Where something else starts to cover the surface, in window coordinates. */
  coveredFrom: DerivedValue<number>
  opacity: DerivedValue<number>
  /** Whether touches go to the screen below. */
  isUntouchable: DerivedValue<boolean>
  /** The maximum visible height of the text while a sheet covers its bottom. Null if nothing does. */
  visibleHeight: number | null
}

/** Null on normal screens, which don't move while somebody writes. */
export const MovingSurfaceContext = createContext<MovingSurface | null>(null)
