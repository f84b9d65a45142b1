import { withTiming } from 'react-native-reanimated'
import { duration } from './motion'

/** Fades the dim behind a sheet to an opacity, as the sheet opens or closes. */
export function withScrim(target: number, opening: boolean): number {
  return withTiming(target, { duration: opening ? duration.sheetDim : duration.fadeOut })
}
