import { useWindowDimensions } from 'react-native'

const MAX_WIDTH_AT_NORMAL_TEXT_SIZE = 140
const MAX_SHARE_OF_SCREEN = 0.45

/** The maximum width of a chip above a list, so that its clear button stays visible. */
export function useWidestChip(): number {
  const { width, fontScale } = useWindowDimensions()
  const widest = MAX_WIDTH_AT_NORMAL_TEXT_SIZE * Math.max(fontScale, 1)
  return Math.floor(Math.min(widest, width * MAX_SHARE_OF_SCREEN))
}
