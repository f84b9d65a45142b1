import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { UserIcon } from '../glyphs/icons'
import { SurfacePressable } from '../motion/SurfacePressable'
import { useTheme } from '../theme/useTheme'
import { icon } from '../tokens'
import { AppText } from '../type/AppText'

export const AVATAR_TOUCH_SIZE = 44

type Props = {
  initials?: string
  onPress(): void
  /** The diameter of the circle. */
  size: number
  /** The circle's style if there are no initials. */
  unknownStyle: StyleProp<ViewStyle>
  accessibilityLabel: string
}

export function ProfileAvatarDoor({ initials = '', size, ...door }: Props) {
  const { color } = useTheme()
  const isKnown = initials !== ''
  const circle = { width: size, height: size, borderRadius: size / 2 }
  return (
    <SurfacePressable
      aria-label={door.accessibilityLabel}
      onPress={door.onPress}
      surface={() => styles.touch}
    >
      <View
        style={[
          styles.circle,
          circle,
          isKnown ? { backgroundColor: color.accentSoft } : door.unknownStyle,
        ]}
      >
        {isKnown ? (
          <AppText type="caption" color={color.accent}>
            {initials}
          </AppText>
        ) : (
          <UserIcon color={color.ink} size={icon.row} />
        )}
      </View>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  touch: {
    width: AVATAR_TOUCH_SIZE,
    height: AVATAR_TOUCH_SIZE,
    borderRadius: AVATAR_TOUCH_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  circle: { alignItems: 'center', justifyContent: 'center' },
})
