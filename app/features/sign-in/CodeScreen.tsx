import { refusalCode } from '@fendles/client/sync/refusalCode'
import { SIGN_IN_NOW_CODE } from '@fendles/core/wire/signIn'
import { AppText } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { Redirect } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { authService } from '../../base/account/authService'
import { ApiError } from '../../base/api/ApiError'
import { openPage } from '../../base/frame/navigation/openPage'
import type { CodeRequest } from './codeRequest'
import { PasswordField } from './credentialFields'
import { Field } from './Field'
import { Form } from './Form'
import { FormError } from './FormError'
import { SignInFrame } from './SignInFrame'
import { useSignInFlow } from './signInFlow'
import { TextLink } from './TextLink'
import { useFormAction } from './useFormAction'

/** Asks for the one-time code that confirms a sign-in, a new account or a new password. */
export function CodeScreen() {
  const { request } = useSignInFlow()
  if (!request) return <Redirect href="/sign-in" />
  return <CodeForm {...request} />
}

const WORDING = {
  'sign-in': { title: 'Enter your code', action: 'Sign in', busy: 'Signing in…' },
  'sign-up': { title: 'Enter your code', action: 'Create account', busy: 'Creating…' },
  reset: { title: 'New password', action: 'Save and sign in', busy: 'Saving…' },
}

function CodeForm({ email, purpose, attemptId, sent }: CodeRequest) {
  const { proceed, sendCodeAgain } = useSignInFlow()
  const [code, setCode] = useState('')
  const [newPassword, setNewPassword] = useState('')
  const [isNewCode, setNewCode] = useState(false)
  /** The code has done its work, but the server's answer was lost. */
  const [isFinished, setFinished] = useState(false)
  const { busy, error, run, typing } = useFormAction<'verify' | 'resend'>()
  const { title, action, busy: busyLabel } = WORDING[purpose]
  const nextAction = isFinished ? 'Sign in' : action
  const isIdle = busy === null
  const isComplete = code.trim() !== '' && (purpose !== 'reset' || newPassword !== '')

  function noticeFinished(error: unknown): never {
    const code = error instanceof ApiError ? refusalCode(error.body) : null
    if (code === SIGN_IN_NOW_CODE) setFinished(true)
    throw error
  }

  function verify(): void {
    if (!isComplete) return
    run('verify', async () => {
      const check = { attemptId, code: code.trim() }
      const answer = await authService
        .checkCode(purpose === 'reset' ? { ...check, newPassword } : check)
        .catch(noticeFinished)
      await proceed(answer, purpose)
    })
  }

  function sendAgain(): void {
    run('resend', async () => {
      await sendCodeAgain().catch(noticeFinished)
      setCode('')
      setNewCode(true)
    })
  }

  const resendLink = isNewCode
    ? { prompt: 'You have a new code.', label: 'Get another' }
    : { prompt: 'No code?', label: 'Get a new one' }
  return (
    <SignInFrame title={title} line={email.trim()}>
      <SentCode {...sent} onFill={typing(setCode)} />
      <Form
        username={purpose === 'reset' ? email : undefined}
        onSubmit={isFinished ? () => openPage('/sign-in/email') : verify}
      >
        {(submitForm) => (
          <>
            <Field
              label="Code"
              value={code}
              onChangeText={typing(setCode)}
              placeholder="0000 0000 0000"
              tracking={2}
              autoComplete="one-time-code"
              keyboardType="number-pad"
              maxLength={20}
              returnKeyType="go"
              editable={isIdle}
              onSubmitEditing={submitForm}
            />
            {purpose === 'reset' && (
              <View style={styles.gap}>
                <PasswordField
                  label="New password"
                  isNew
                  value={newPassword}
                  onChangeText={typing(setNewPassword)}
                  editable={isIdle}
                  onSubmitEditing={submitForm}
                />
              </View>
            )}
            <View style={styles.button}>
              <PrimaryButton
                label={busy === 'verify' ? busyLabel : nextAction}
                disabled={!isIdle || !(isComplete || isFinished)}
                busy={busy === 'verify'}
                onPress={submitForm}
              />
            </View>
          </>
        )}
      </Form>
      <FormError message={error} />
      {!isFinished && (
        <TextLink
          prompt={resendLink.prompt}
          label={busy === 'resend' ? 'Getting it…' : resendLink.label}
          disabled={!isIdle}
          onPress={sendAgain}
        />
      )}
    </SignInFrame>
  )
}

type SentCodeProps = CodeRequest['sent'] & { onFill(code: string): void }

/** Says where to find the code, or shows it if the server has sent it. */
function SentCode({ message, code, onFill }: SentCodeProps) {
  const { accent, accentSoft, secondary } = useTheme().color
  const words = (
    <AppText type="callout" color={secondary} style={styles.text}>
      {message}
    </AppText>
  )
  if (code === null) return <View style={styles.sent}>{words}</View>
  return (
    <PlainPressable
      target="chip"
      onPress={() => onFill(code)}
      aria-label={`${message} ${code}. Fill it in`}
      style={[styles.sent, styles.offer, { backgroundColor: accentSoft }]}
    >
      {words}
      <View style={styles.offered}>
        <AppText type="title" color={accent} tabular>
          {code}
        </AppText>
        <AppText type="subhead" color={accent}>
          Fill in
        </AppText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  sent: { marginBottom: space.s3 },
  offer: { padding: space.s4, borderRadius: radius.lg, gap: space.s2 },
  offered: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: space.s3,
  },
  text: { flexShrink: 1 },
  gap: { marginTop: space.s2 },
  button: { marginTop: space.s6 },
})
