import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { ViewStyle } from 'react-native'

/** The background of headers and the tab bar. Fades out over `fade` points at its lower edge. */
export function useMaterial(fade: number): ViewStyle {
  const { aura, color } = useTheme()
  const ground = aura?.base ?? color.ground
  const [fill, clear] = [withAlpha(ground, 0.94), withAlpha(ground, 0)]
  return { backgroundImage: `linear-gradient(to top, ${clear}, ${fill} ${fade}px)` }
}
