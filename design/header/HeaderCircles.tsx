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
  testID?: string
}

export function HeaderCircles({ testID = 'header-circles', ...props }: Props) {
  const { onSearch, onAsk, onOpenSettings } = props
  const theme = useTheme()
  return (
    <View testID={testID} style={styles.row}>
      {onSearch && (
        <HeaderControl
          glyph={SearchIcon}
          label={props.searchLabel ?? LABELS.search}
          onPress={onSearch}
          testID={`${testID}-search`}
        />
      )}
      {onAsk && (
        <HeaderControl
          glyph={SparklesIcon}
          label={LABELS.ask}
          onPress={onAsk}
          testID={`${testID}-ask`}
        />
      )}
      {onOpenSettings && (
        <View style={styles.avatar}>
          <ProfileAvatarDoor
            initials={props.initials}
            onPress={onOpenSettings}
            size={size.control}
            unknownStyle={cardSurface(theme)}
            accessibilityLabel={LABELS.account}
            testID={`${testID}-account`}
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
