import { Pressable } from 'react-native'
import Animated from 'react-native-reanimated'

/** The platform's pressable, able to take animated styles. */
export const AnimatedPressable = Animated.createAnimatedComponent(Pressable)
