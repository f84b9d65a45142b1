import { StyleSheet } from 'react-native'
import { cardSurface } from '../cards/surfaces'
import { SurfacePressable } from '../motion/SurfacePressable'
import type { DesignTheme } from '../theme/designTheme'
import { radius, size, space } from '../tokens'
import { V2Text } from '../type/V2Text'

type Props = { theme: DesignTheme; label: string; onPress(): void; testID?: string }

/** A small pill that does one thing, such as opening a recent conversation. */
export function Chip({ theme, label, onPress, testID }: Props) {
  return (
    <SurfacePressable
      onPress={onPress}
      testID={testID}
      hitSlop={(44 - size.chip) / 2}
      surface={(isPressed) => [styles.chip, cardSurface(theme, { isPressed })]}
    >
      <V2Text style="caption" color={theme.color.ink} numberOfLines={1}>
        {label}
      </V2Text>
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
