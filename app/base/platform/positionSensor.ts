import type { Coordinates } from '@fendles/core/places/mapRegion'
import {
  Accuracy,
  getCurrentPositionAsync,
  getForegroundPermissionsAsync,
  requestForegroundPermissionsAsync,
} from 'expo-location'

export type PositionPermission = 'granted' | 'denied' | 'undetermined'

export async function readPermission(): Promise<PositionPermission> {
  return (await getForegroundPermissionsAsync()).status
}

/** Asks the person, unless they have answered before. */
export async function askForPermission(): Promise<PositionPermission> {
  return (await requestForegroundPermissionsAsync()).status
}

export async function readPosition(): Promise<Coordinates> {
  const { coords } = await getCurrentPositionAsync({
    accuracy: Accuracy.Balanced,
    // Android would ask for its more exact positions whenever a map opens, and give none without them.
    mayShowUserSettingsDialog: false,
  })
  return { lat: coords.latitude, lng: coords.longitude }
}
