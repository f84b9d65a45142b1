import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { UserAvatarGlyph } from '../glyphs/sizedGlyphs'
import { SurfacePressable } from '../motion/SurfacePressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { type Profile, UNKNOWN_PROFILE } from './homeProfile'

export const AVATAR_TOUCH_SIZE = 44

type Props = {
  profile?: Profile
  onPress?(): void
  /** The diameter of the circle. */
  size: number
  /** The circle's style if there is neither a picture nor initials. */
  unknownStyle?: StyleProp<ViewStyle>
  accessibilityLabel: string
  testID?: string
}

export function ProfileAvatarDoor({ profile = UNKNOWN_PROFILE, size, ...door }: Props) {
  const { color } = useTheme()
  const { imageUrl, initials } = profile
  const isKnown = imageUrl !== null || initials !== ''
  const circle = { width: size, height: size, borderRadius: size / 2 }
  return (
    <SurfacePressable
      aria-label={door.accessibilityLabel}
      testID={door.testID}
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
          <UserAvatarGlyph color={color.ink} />
        )}
        {/* Drawn over the initials, which stay visible if the picture can't be loaded. */}
        {imageUrl !== null && (
          <Image source={{ uri: imageUrl }} style={[StyleSheet.absoluteFill, circle]} />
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
