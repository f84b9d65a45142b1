import { chatThreadsState } from '@fendles/core/chat/threadGroups'
import { AppText } from '@fendles/design'
import { Chip } from '@fendles/design/chips/Chip'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { haptic } from '@fendles/design/motion/haptics'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { openConversationList } from '../../base/frame/navigation/openConversationList'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'
import { recentStrip } from './recentStrip'

export function RecentConversations() {
  const { accent } = useTheme().color
  const { now, zone } = useMoment()
  const strip = recentStrip(chatThreadsState(useChatThreads()), now, zone)
  if (!strip) return null

  const open = (id: string) => {
    haptic('openThread')
    openConversation(id)
  }
  return (
    <View style={styles.strip} testID="recent-conversations">
      {strip.chips.map(({ id, label }) => (
        <Chip key={id} label={label} onPress={() => open(id)} />
      ))}
      <PlainPressable
        target="chip"
        aria-label="All conversations"
        onPress={openConversationList}
        style={styles.all}
      >
        <AppText type="subhead" color={accent}>
          All
        </AppText>
        <CaretRightIcon color={accent} size={icon.caret} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s2 },
  all: {
    minHeight: size.chip,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: space.s1,
  },
})
