import { StyleSheet, View } from 'react-native'
import { HeaderControl } from '../controls/HeaderControl'
import { SearchIcon, SparklesIcon } from '../glyphs/icons'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { size } from '../tokens'
import { AVATAR_TOUCH_SIZE, ProfileAvatarDoor } from './ProfileAvatarDoor'

const HEADER_CIRCLE_GAP = 8
const LABELS = {
  search: 'Search',
  ask: 'Ask',
  account: 'Open settings and profile',
}

type Props = {
  onSearch?(): void
  searchLabel?: string
  onAsk?(): void
  onOpenSettings?(): void
  /** Shown on the button for settings. */
  initials?: string
}

export function HeaderCircles({ onSearch, searchLabel, onAsk, onOpenSettings, initials }: Props) {
  const theme = useTheme()
  return (
    <View style={styles.row}>
      {onSearch && (
        <HeaderControl
          glyph={SearchIcon}
          label={searchLabel ?? LABELS.search}
          onPress={onSearch}
          testID="header-circles-search"
        />
      )}
      {onAsk && <HeaderControl glyph={SparklesIcon} label={LABELS.ask} onPress={onAsk} />}
      {onOpenSettings && (
        <View style={styles.avatar}>
          <ProfileAvatarDoor
            initials={initials}
            onPress={onOpenSettings}
            size={size.control}
            unknownStyle={cardSurface(theme)}
            accessibilityLabel={LABELS.account}
          />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: HEADER_CIRCLE_GAP, flexShrink: 0 },
  // Negative, because the avatar's touch area is larger than its circle.
  avatar: { marginHorizontal: (size.control - AVATAR_TOUCH_SIZE) / 2 },
})
