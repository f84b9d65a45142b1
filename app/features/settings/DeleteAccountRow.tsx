import { AppText, Row, SheetShell } from '@fendles/design'
import { DeleteIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { useReducer, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  ACCOUNT_DELETION_CONFIRM_PHRASE,
  isDeletionConfirmationValid,
  runAccountDeletion,
  transitionAccountDeletionState,
} from '../../base/account/accountDeletion'
import { auth, signOut } from '../../base/account/auth'
import { endSession } from '../../base/account/endSession'
import { api } from '../../base/api/api'
import { showMessage } from '../../base/frame/appMessage'
import { getPhoneRuntime } from '../../base/library/phoneRuntime'
import { phoneSessionDeps } from '../../base/library/phoneSessionDeps'
import { SettingsGlyph } from '../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'

export function DeleteAccountRow({ last }: SettingsRowProps) {
  const { danger } = useTheme().color
  const [state, send] = useReducer(transitionAccountDeletionState, 'idle')
  const cancel = () => send({ type: 'cancel' })

  async function submit(input: string): Promise<void> {
    send({ type: 'submit', input })
    const isDeleted = await endSession('delete', deleteAccount)
    send({ type: isDeleted ? 'succeed' : 'fail' })
    if (isDeleted) showMessage({ kind: 'receipt', text: 'Account deleted' })
  }

  const isDeleting = state === 'deleting'
  return (
    <>
      <Row
        lead={<SettingsGlyph glyph={DeleteIcon} pigment="vermillion" />}
        title="Delete account"
        titleColor={danger}
        last={last}
        onPress={() => send({ type: 'start' })}
      />
      <AppSheet visible={state === 'confirming' || isDeleting} onClose={cancel} busy={isDeleting}>
        <Confirmation isDeleting={isDeleting} onConfirm={submit} onCancel={cancel} />
      </AppSheet>
    </>
  )
}

function deleteAccount(): Promise<void> {
  const runtime = getPhoneRuntime()
  const { clearLocalDatabase, ...phone } = phoneSessionDeps(runtime)
  return runAccountDeletion({
    ...phone,
    deleteAccount: () => runtime.deleteAccount(requestDeletion),
    clearLocalDatabase: () => clearLocalDatabase({ accountDeleted: true }),
    signOut,
  })
}

async function requestDeletion(): Promise<void> {
  try {
    await api.deleteAccount()
  } catch (error) {
    // The response may have been lost after the server had deleted the account.
    await auth.checkSession()
    throw error
  }
}

type ConfirmationProps = {
  isDeleting: boolean
  onConfirm(input: string): void
  onCancel(): void
}

/** Deleting an account can't be undone, so the person also has to type a phrase. */
function Confirmation({ isDeleting, onConfirm, onCancel }: ConfirmationProps) {
  const { secondary, well, hairlineOnCard } = useTheme().color
  const [input, setInput] = useState('')
  return (
    <SheetShell
      variant="question"
      title="Delete account permanently?"
      buttons={[
        {
          label: isDeleting ? 'Deleting…' : 'Delete Everything',
          enabled: !isDeleting && isDeletionConfirmationValid(input),
          onPress: () => onConfirm(input),
        },
        { label: 'Cancel', variant: 'secondary', enabled: !isDeleting, onPress: onCancel },
      ]}
    >
      <View style={styles.body}>
        <AppText type="callout" color={secondary}>
          This immediately and permanently deletes your account and everything in it. This cannot be
          undone.
        </AppText>
        <AppText type="subhead">{`Type ${ACCOUNT_DELETION_CONFIRM_PHRASE} to go on`}</AppText>
        <View style={[styles.field, { backgroundColor: well, borderColor: hairlineOnCard }]}>
          <AppTextInput
            type="body"
            value={input}
            onChangeText={setInput}
            editable={!isDeleting}
            autoCapitalize="characters"
            autoCorrect={false}
            autoComplete="off"
            aria-label={`Type ${ACCOUNT_DELETION_CONFIRM_PHRASE} to go on`}
            style={styles.input}
          />
        </View>
      </View>
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.s3, paddingHorizontal: grid.margin },
  // The keyboard focus ring is inside the field, because the sheet's edge would cut it off.
  field: { borderWidth: 1, borderRadius: radius.md, outlineOffset: -2 },
  input: { padding: space.s3 },
})
