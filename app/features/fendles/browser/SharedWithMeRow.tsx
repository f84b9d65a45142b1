import { openSharedWithMe } from '@fendles/app/base/frame/navigation/openSharedWithMe'
import { useRead } from '@fendles/app/base/library/useRead'
import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { senderFace } from '@fendles/app/parts/sharing/WaitingInvitations'
import { sharersRead } from '@fendles/client/reads/sharing/sharedNotes'
import { asFace } from '@fendles/core/sharing/people'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FooterText } from './levels/FooterText'

export function SharedWithMeRow() {
  const { isOn, invitations } = useWaitingInvitations()
  const { data: sharers } = useRead(isOn ? sharersRead() : null)
  const { secondary } = useTheme().color
  if (!isOn) return null
  const all = [...sharers.map(asFace), ...invitations.map(({ owner }) => senderFace(owner))]
  const people = all.filter(({ id }, index) => all.findIndex((one) => one.id === id) === index)
  const howMany = people.length === 1 ? '1 person' : `${people.length} people`
  const label = people.length > 0 ? `Shared with me, ${howMany}` : 'Shared with me'
  return (
    <PlainPressable
      target="row"
      aria-label={label}
      onPress={openSharedWithMe}
      testID="shared-with-me"
      style={styles.row}
    >
      <FooterText text="Shared with me" />
      {people.length > 0 && (
        <View style={styles.people}>
          <FaceStack people={people} spokenLabel={howMany} />
          <AppText type="footnote" color={secondary}>
            {howMany}
          </AppText>
        </View>
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 52, justifyContent: 'center', gap: space.s1, paddingVertical: space.s3 },
  people: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
})
