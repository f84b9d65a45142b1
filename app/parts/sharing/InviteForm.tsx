import { roleWording } from '@fendles/core/sharing/sharingWording'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import type { MemberRole } from '@fendles/core/wire/sharing'
import { AppText, Button } from '@fendles/design'
import { Segmented } from '@fendles/design/controls/Segmented'
import { announce } from '@fendles/design/messages/announce'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ShareWindowStore } from './createShareWindow'

type Props = { store: ShareWindowStore; problem: string | null }

const ROLES: readonly MemberRole[] = ['editor', 'reader']

export function InviteForm({ store, problem }: Props) {
  const { danger } = useTheme().color
  const [email, setEmail] = useState('')
  const [role, setRole] = useState<MemberRole>('editor')
  const [isSending, setSending] = useState(false)

  async function invite(): Promise<void> {
    if (isSending) return
    setSending(true)
    const isSent = await store.invite(email, role)
    setSending(false)
    if (!isSent) return
    announce(`Invited ${email.trim()}`)
    // Keeps the text if the next address has already been typed.
    setEmail((typed) => (typed === email ? '' : typed))
  }
  return (
    <View>
      <SheetField
        label="Invite by email"
        value={email}
        onChangeText={setEmail}
        placeholder="name@example.com"
        inputMode="email"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        enterKeyHint="send"
        submitBehavior="submit"
        onSubmitEditing={() => void invite()}
      />
      {problem && (
        <AppText type="footnote" role="alert" color={danger} style={styles.problem}>
          {problem}
        </AppText>
      )}
      <View style={styles.controls}>
        <Segmented
          label="What they can do"
          items={ROLES.map((one) => ({ label: startWithCapital(roleWording(one)) }))}
          active={ROLES.indexOf(role)}
          onChange={(index) => setRole(ROLES[index] ?? role)}
          testID="invite-role"
        />
        <Button
          kind="secondary"
          label={isSending ? 'Sending' : 'Invite'}
          onPress={() => invite()}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  problem: { marginHorizontal: layout.gutter, marginTop: space.s2 },
  controls: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s2,
    marginVertical: space.s3,
    marginHorizontal: layout.gutter,
  },
})
