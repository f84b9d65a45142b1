import { useWindowDimensions } from 'react-native'
import { useFontScale } from '../type/fontScale'
import { rowZeroDoorMaxWidth } from './rowZeroDoors'

/** The maximum width of a chip above a list, so that its clear button stays visible. */
export function useWidestChip(): number {
  const { width } = useWindowDimensions()
  return rowZeroDoorMaxWidth(useFontScale(), width)
}
