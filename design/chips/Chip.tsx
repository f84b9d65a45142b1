import { StyleSheet } from 'react-native'
import { SurfacePressable } from '../motion/SurfacePressable'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'

type Props = { label: string; onPress(): void; testID?: string }

export function Chip({ label, onPress, testID }: Props) {
  const theme = useTheme()
  return (
    <SurfacePressable
      onPress={onPress}
      testID={testID}
      surface={(isPressed) => [styles.chip, cardSurface(theme, { isPressed })]}
    >
      <AppText type="caption" numberOfLines={1}>
        {label}
      </AppText>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  chip: {
    minHeight: size.chip,
    maxWidth: size.cardLarge,
    paddingHorizontal: space.s3,
    borderRadius: radius.pill,
    justifyContent: 'center',
  },
})
