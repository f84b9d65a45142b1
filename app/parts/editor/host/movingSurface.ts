import { createContext, type RefObject } from 'react'
import type { HostInstance } from 'react-native'
import type { DerivedValue } from 'react-native-reanimated'

/**
 * A surface that moves, such as a sheet, or that is partly covered, such as a note by its cards. The editor page is
 * drawn outside the surface, and follows it on every frame with these values.
 */
export type MovingSurface = {
  /**
   * Fills the window unless the surface is moved. Positions are measured relative to this view, so they stay the same
   * while it moves.
   */
  view: RefObject<HostInstance | null>
  /** How far the surface is moved down, in points. */
  shift: DerivedValue<number>
  /** Where something else starts to cover the surface, in window coordinates. */
  coveredFrom: DerivedValue<number>
  opacity: DerivedValue<number>
  /** Whether touches go to the screen below. */
  isUntouchable: DerivedValue<boolean>
  /** The maximum visible height of the text. Null if its bottom is neither covered nor outside the window. */
  visibleHeight: number | null
}

/** Null on screens where the text neither moves nor gets covered. */
export const MovingSurfaceContext = createContext<MovingSurface | null>(null)
