import type { ReactNode } from 'react'
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { usePress } from '../motion/usePress'
import type { PigmentName } from '../pigments'
import type { DesignTheme } from '../theme/designTheme'
import { layout, radius as radii } from '../tokens'
import { cardSurface, pigmentSurface } from './surfaces'

type Props = {
  theme: DesignTheme
  children?: ReactNode
  pigment?: PigmentName
  radius?: number
  padding?: number
  /** Makes the whole card one button, spoken as `label`. */
  onPress?(): void
  label?: string
  testID?: string
  extra?: StyleProp<ViewStyle>
}

/** A raised surface that holds other content. */
export function Card({ theme, pigment, onPress, label, testID, extra, children, ...shape }: Props) {
  const press = usePress()
  const { isPressed } = press
  const style = [
    { borderRadius: shape.radius ?? radii.lg, padding: shape.padding ?? layout.cardPadding },
    pigment ? pigmentSurface(pigment, { isPressed }) : cardSurface(theme, { isPressed }),
    extra,
  ]
  if (!onPress)
    return (
      <View testID={testID} style={style}>
        {children}
      </View>
    )
  return (
    <Animated.View style={press.style}>
      <Pressable
        {...press.handlers}
        onPress={onPress}
        role="button"
        aria-label={label}
        testID={testID}
        style={style}
      >
        {children}
      </Pressable>
    </Animated.View>
  )
}
