import { type Invitation, invitationName, senderWording } from '@fendles/core/sharing/invitations'
import { invitationProblem, type SharingFailure } from '@fendles/core/sharing/sharingProblem'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { Face } from '../../parts/sharing/Face'
import { reloadSharing } from '../../parts/sharing/sharingQueries'
import { senderFace } from '../../parts/sharing/WaitingInvitations'

export type Answer = 'accept' | 'decline'

const MAY_DO = {
  note: { editor: 'You can read it and write in it.', reader: 'You can read it.' },
  fendle: {
    editor: 'You can read its notes, write in them and add your own.',
    reader: 'You can read its notes.',
  },
}

type Props = {
  invitation: Invitation
  onAnswered(answer: Answer): void
  onFailed(failure: SharingFailure): void
}

export function InvitationCard({ invitation, onAnswered, onFailed }: Props) {
  const { secondary, danger } = useTheme().color
  const { target, owner, role } = invitation
  const [sending, setSending] = useState<Answer | null>(null)
  const [problem, setProblem] = useState<string | null>(null)

  async function send(answer: Answer): Promise<void> {
    if (sending) return
    setSending(answer)
    setProblem(null)
    try {
      await sharingApi[answer](invitation)
      onAnswered(answer)
    } catch (error) {
      const failure = sharingFailureOf(error)
      onFailed(failure)
      setProblem(invitationProblem(failure, answer))
      setSending(null)
      // The server refuses an answer if the owner has changed the invitation since it was loaded.
      reloadSharing()
    }
  }
  return (
    <Card testID="invitation" padding={space.s6} extra={styles.card}>
      <Face person={senderFace(owner)} size="lg" />
      <View style={styles.text}>
        <AppText type="callout" color={secondary} style={styles.centred}>
          {`${senderWording(invitation)} shares a ${target.kind} with you`}
        </AppText>
        <AppText type="title" role="heading" style={styles.centred}>
          {invitationName(invitation)}
        </AppText>
        <AppText type="callout" color={secondary} style={styles.centred}>
          {MAY_DO[target.kind][role]}
        </AppText>
      </View>
      {problem && (
        <AppText type="footnote" role="alert" color={danger} style={styles.centred}>
          {problem}
        </AppText>
      )}
      <View style={styles.answers}>
        <PrimaryButton
          label={sending === 'accept' ? 'Accepting' : 'Accept'}
          disabled={sending !== null}
          busy={sending === 'accept'}
          onPress={() => send('accept')}
        />
        <Button
          kind="tertiary"
          label={sending === 'decline' ? 'Declining' : 'Decline'}
          onPress={() => send('decline')}
        />
      </View>
      <AppText type="footnote" color={secondary} style={styles.centred}>
        {`Sent by ${owner.email}`}
      </AppText>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.s5 },
  text: { alignItems: 'center', gap: space.s2, maxWidth: '100%' },
  centred: { textAlign: 'center', maxWidth: '100%' },
  answers: { alignSelf: 'stretch', gap: space.s1 },
})
