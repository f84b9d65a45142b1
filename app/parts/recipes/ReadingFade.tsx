import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import type { ReactNode } from 'react'
import Animated from 'react-native-reanimated'

type Props = { isReading: boolean; children: ReactNode }

/** Makes its content pulse while the server is reading the recipe. */
export function ReadingFade({ isReading, children }: Props) {
  return isReading ? <Breathing>{children}</Breathing> : children
}

function Breathing({ children }: { children: ReactNode }) {
  return <Animated.View style={useWorkingBreath(true)}>{children}</Animated.View>
}
