import { StyleSheet, View } from 'react-native'
import { HeaderControl } from '../controls/HeaderControl'
import { CloseSearchIcon, SearchIcon, SparklesIcon } from '../glyphs/icons'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { size } from '../tokens'
import type { Profile } from './homeProfile'
import { AVATAR_TOUCH_SIZE, ProfileAvatarDoor } from './ProfileAvatarDoor'

export const HEADER_CIRCLE_GAP = 8
export const HEADER_CIRCLE_LABELS = {
  search: 'Search',
  closeSearch: 'Close search',
  ask: 'Ask',
  account: 'Open settings and profile',
}

type Props = {
  /** "all" adds Ask and the person's avatar to the search circle. */
  circles?: 'all' | 'search'
  onSearch?(): void
  searchLabel?: string
  searchOpen?: boolean
  onAsk?(): void
  onOpenSettings?(): void
  profile?: Profile
  testID?: string
  /** Test ids in place of the derived ones. */
  ids?: { search?: string; account?: string }
}

/** The round buttons at the end of a screen's title row. */
export function HeaderCircles({ circles = 'search', searchOpen = false, ids, ...props }: Props) {
  const { searchLabel = HEADER_CIRCLE_LABELS.search, testID = 'header-circles' } = props
  const theme = useTheme()
  return (
    <View testID={testID} style={styles.row}>
      <HeaderControl
        glyph={searchOpen ? CloseSearchIcon : SearchIcon}
        label={searchOpen ? HEADER_CIRCLE_LABELS.closeSearch : searchLabel}
        onPress={props.onSearch}
        testID={ids?.search ?? `${testID}-search`}
      />
      {circles === 'all' && (
        <>
          <HeaderControl
            glyph={SparklesIcon}
            label={HEADER_CIRCLE_LABELS.ask}
            onPress={props.onAsk}
            testID={`${testID}-ask`}
          />
          <View style={styles.avatar}>
            <ProfileAvatarDoor
              profile={props.profile}
              onPress={props.onOpenSettings}
              size={size.control}
              unknownStyle={cardSurface(theme)}
              accessibilityLabel={HEADER_CIRCLE_LABELS.account}
              testID={ids?.account ?? `${testID}-account`}
            />
          </View>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: HEADER_CIRCLE_GAP, flexShrink: 0 },
  // The avatar's touch area is wider than its circle; the circles stay equally far apart.
  avatar: { marginHorizontal: (size.control - AVATAR_TOUCH_SIZE) / 2 },
})
