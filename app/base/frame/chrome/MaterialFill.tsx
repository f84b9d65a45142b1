import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

/** The ground's colour, thinned out over `fade` at its lower edge. Browsers blur what lies behind it as well. */
export function MaterialFill({ fade }: { fade: number }) {
  const { aura, color } = useTheme()
  const ground = aura?.base ?? color.ground
  const [fill, clear] = [withAlpha(ground, 0.94), withAlpha(ground, 0)]
  const backgroundImage = `linear-gradient(to top, ${clear}, ${fill} ${fade}px)`
  return <View style={[StyleSheet.absoluteFill, { backgroundImage }]} />
}
