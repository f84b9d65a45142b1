import { createContext, type RefObject } from 'react'
import type { HostInstance } from 'react-native'
import type { DerivedValue } from 'react-native-reanimated'

/**
 * A part of the screen that contains a note's text and can move or be covered, such as a sheet that is being dragged.
 * The editor page is a separate layer, and uses these values to follow that part.
 */
export type MovingSurface = {
  /**
   * The view that moves. It must fill the window when `shift` is 0, because positions inside this
   * view are used as window coordinates.
   */
  view: RefObject<HostInstance | null>
  /** How far the surface is moved down, in points. */
  shift: DerivedValue<number>
  /** Where something else starts to cover the surface, in window coordinates. */
  coveredFrom: DerivedValue<number>
  opacity: DerivedValue<number>
  /** Whether touches go to the screen below. */
  isUntouchable: DerivedValue<boolean>
  /** How much of the text area's height can ever be visible. Null means all of it. */
  visibleHeight: number | null
}

/** Null on screens where the text neither moves nor gets covered. */
export const MovingSurfaceContext = createContext<MovingSurface | null>(null)
