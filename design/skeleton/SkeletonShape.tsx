import type { StyleProp, ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { withAlpha } from '../colour/colourText'
import { useTheme } from '../theme/useTheme'
import { type Breath, useBreathing } from './useSkeletonBreath'

/** In points, or as a percentage of the parent's width. */
export type SkeletonWidth = number | `${number}%`

type ShapeProps = {
  breath: Breath
  width: SkeletonWidth
  height?: number
  radius?: number
  style?: StyleProp<ViewStyle>
  testID?: string
}

export function SkeletonShape({ breath, width, height, radius = 4, style, testID }: ShapeProps) {
  const { color } = useTheme()
  const breathing = useBreathing(breath)
  // Translucent, so that it is visible on every background.
  const backgroundColor = withAlpha(color.ink, 0.1)
  const shape = { width, height, borderRadius: radius, backgroundColor }
  return <Animated.View testID={testID} style={[shape, breathing, style]} />
}

type BarProps = Omit<ShapeProps, 'height' | 'radius'> & { fontSize: number }

/** A placeholder for a line of text. */
export function SkeletonBar({ fontSize, ...shape }: BarProps) {
  return <SkeletonShape {...shape} height={skeletonBarHeight(fontSize)} />
}

/** The height of a bar by the font size of the text that it represents. */
const SKELETON_BAR_HEIGHT: Record<number, number> = { 26: 19, 17: 12, 15: 11, 13: 10, 11: 8 }

function skeletonBarHeight(fontSize: number): number | undefined {
  return SKELETON_BAR_HEIGHT[fontSize]
}
