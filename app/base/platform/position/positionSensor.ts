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

export async function askForPermission(): Promise<PositionPermission> {
  return (await requestForegroundPermissionsAsync()).status
}

export async function readPosition(): Promise<Coordinates> {
  const { coords } = await getCurrentPositionAsync({
    accuracy: Accuracy.Balanced,
    // With this dialog, Android would ask to turn on precise positions whenever a map opens, and return no position if
    // the person declines.
    mayShowUserSettingsDialog: false,
  })
  return { lat: coords.latitude, lng: coords.longitude }
}
