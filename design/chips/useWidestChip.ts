import { useWindowDimensions } from 'react-native'
import { useFontScale } from '../type/fontScale'
import { controlBandDoorMaxWidth } from './controlBandDoors'

/** The maximum width of a chip above a list, so that its clear button stays visible. */
export function useWidestChip(): number {
  const { width } = useWindowDimensions()
  return controlBandDoorMaxWidth(useFontScale(), width)
}
