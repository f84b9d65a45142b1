import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

export function MaterialFill({ fade }: { fade: number }) {
  const { aura, color } = useTheme()
  const ground = aura?.base ?? color.ground
  const [fill, clear] = [withAlpha(ground, 0.94), withAlpha(ground, 0)]
  const backgroundImage = `linear-gradient(to top, ${clear}, ${fill} ${fade}px)`
  return <View style={[StyleSheet.absoluteFill, { backgroundImage }]} />
}
