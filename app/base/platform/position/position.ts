import type { Coordinates } from '@fendles/core/places/mapRegion'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import {
  askForPermission,
  type PositionPermission,
  readPermission,
  readPosition,
} from './positionSensor'

/** Kept in memory only. */
export const lastPosition = createObservableValue<Coordinates | null>(null)

/** Not used by any screen yet. */
export function getCachedCoords(): Coordinates | null {
  return lastPosition.get()
}

/** Never asks the person. */
export async function getForegroundPermission(): Promise<PositionPermission> {
  return readPermission().catch(() => 'undetermined' as const)
}

/** Null if the person refuses or no position is available. */
export function requestAndGetCoords(): Promise<Coordinates | null> {
  return positionWith(askForPermission, 'requestAndGetCoords')
}

export function getCoordsIfGranted(): Promise<Coordinates | null> {
  return positionWith(readPermission, 'getCoordsIfGranted')
}

async function positionWith(
  permission: () => Promise<PositionPermission>,
  name: string,
): Promise<Coordinates | null> {
  try {
    if ((await permission()) !== 'granted') return null
    const position = await readPosition()
    lastPosition.set(position)
    return position
  } catch (error) {
    console.warn(`[location] ${name} failed`, error)
    return null
  }
}
