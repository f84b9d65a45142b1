import { useWindowDimensions } from 'react-native'
import { useFontScale } from '../type/fontScale'
import { rowZeroDoorMaxWidth } from './rowZeroDoors'

/** How wide a chip above a list may be, so that what clears it is in sight. */
export function useWidestChip(): number {
  const { width } = useWindowDimensions()
  return rowZeroDoorMaxWidth(useFontScale(), width)
}
