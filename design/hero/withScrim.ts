import { withTiming } from 'react-native-reanimated'
import { scrimTiming } from './heroStore'

/** Fades the dim behind a sheet to an opacity. */
export function withScrim(target: number, opening: boolean): number {
  return withTiming(target, { duration: scrimTiming(opening) })
}
