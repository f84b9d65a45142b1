import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { UnfiledDoor } from '@fendles/app/parts/notes/list/UnfiledDoor'
import { SharedWithMeList } from '@fendles/app/parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '@fendles/app/parts/sharing/useSharedWithMe'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { WaitingInvitations } from '@fendles/app/parts/sharing/WaitingInvitations'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { layout } from '@fendles/design/tokens'
import { ScrollView, StyleSheet } from 'react-native'

export function NoFendles({ onCreate }: { onCreate(): void }) {
  const { fendles, notes, isFetched, isError } = useSharedWithMe()
  const { invitations } = useWaitingInvitations()
  const { bottom } = useFrameInsets()
  if (!isFetched && !isError) return null
  return (
    <ScrollView contentContainerStyle={[styles.column, { paddingBottom: bottom }]}>
      <WaitingInvitations invitations={invitations} />
      <SharedWithMeList title="Shared with you" fendles={fendles} notes={notes} />
      <UnfiledDoor />
      <EmptyState
        glyph={FendlesIcon}
        headline={fendles.length > 0 ? 'No fendles of your own yet' : 'No fendles yet'}
        line="A fendle keeps notes that belong together: a trip, a project, the garden."
        action={{ label: 'New fendle', onPress: onCreate }}
      />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  column: { paddingHorizontal: layout.gutter, gap: layout.sectionGap },
})
