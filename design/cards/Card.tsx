import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { SurfacePressable } from '../motion/SurfacePressable'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { layout, radius } from '../tokens'

type Props = {
  children?: ReactNode
  padding?: number
  onPress?(): void
  label?: string
  testID?: string
  extra?: StyleProp<ViewStyle>
}

export function Card({ onPress, padding = layout.cardPadding, ...rest }: Props) {
  const { label, testID, extra, children } = rest
  const theme = useTheme()
  const surface = (isPressed: boolean) => [
    { borderRadius: radius.lg, padding },
    cardSurface(theme, { isPressed }),
    extra,
  ]
  if (!onPress)
    return (
      <View testID={testID} style={surface(false)}>
        {children}
      </View>
    )
  return (
    <SurfacePressable onPress={onPress} aria-label={label} testID={testID} surface={surface}>
      {children}
    </SurfacePressable>
  )
}
