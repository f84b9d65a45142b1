import type { Coordinates } from '@fendles/core/places/mapRegion'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import {
  askForPermission,
  type PositionPermission,
  readPermission,
  readPosition,
} from './positionSensor'

/** Where the person was last, while the app runs. It is never stored. */
export const lastPosition = createWatchedValue<Coordinates | null>(null)

export function getCachedCoords(): Coordinates | null {
  return lastPosition.get()
}

/** Asks nobody. */
export async function getForegroundPermission(): Promise<PositionPermission> {
  return readPermission().catch(() => 'undetermined' as const)
}

/** Asks the person first, if they never answered. Null when they refuse, and when there is no position. */
export function requestAndGetCoords(): Promise<Coordinates | null> {
  return positionWith(askForPermission, 'requestAndGetCoords')
}

/** Null unless the person has allowed it before. */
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
