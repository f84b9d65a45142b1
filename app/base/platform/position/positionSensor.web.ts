import type { Coordinates } from '@fendles/core/places/mapRegion'
import type { PositionPermission } from './positionSensor'

/** Positions up to this age are reused. */
const MAX_AGE_MS = 60_000

export async function readPermission(): Promise<PositionPermission> {
  const { state } = await navigator.permissions.query({ name: 'geolocation' })
  return state === 'prompt' ? 'undetermined' : state
}

/** Browsers only ask when a position is read, so an undecided permission counts as granted. */
export async function askForPermission(): Promise<PositionPermission> {
  const permission = await readPermission()
  return permission === 'denied' ? 'denied' : 'granted'
}

export function readPosition(): Promise<Coordinates> {
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
      ({ message }) => reject(new Error(message)),
      { maximumAge: MAX_AGE_MS },
    )
  })
}
