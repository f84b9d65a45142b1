import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { space } from '@fendles/design/tokens'
import { useLocalSearchParams } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import { auth } from '../../base/account/auth'
import { authService } from '../../base/account/authService'
import { openPage } from '../../base/frame/navigation/openPage'
import { EmailField, PasswordField } from './credentialFields'
import { Form } from './Form'
import { FormError } from './FormError'
import { SignInFrame } from './SignInFrame'
import { useSignInFlow } from './signInFlow'
import { TextLink } from './TextLink'
import { useFormAction } from './useFormAction'

export function EmailScreen() {
  const { create } = useLocalSearchParams<{ create?: string }>()
  const [mode, setMode] = useState<keyof typeof WORDING>(
    create === undefined ? 'sign-in' : 'sign-up',
  )
  const { email, setEmail, proceed } = useSignInFlow()
  const [password, setPassword] = useState('')
  const passwordField = useRef<TextInputInstance>(null)
  const { busy, error, run, clearError, typing } = useFormAction<'password'>()
  const wording = WORDING[mode]
  const isIdle = busy === null
  const emailAddress = email.trim()

  function submit(): void {
    if (emailAddress === '' || password === '') return
    run('password', async () => {
      const credentials = { emailAddress, password }
      const answer =
        mode === 'sign-up'
          ? await authService.signUp(credentials)
          : await authService.signIn({ ...credentials, knownDevice: await auth.knownDevice() })
      await proceed(answer, mode)
    })
  }

  function toggleMode(): void {
    clearError()
    setMode(mode === 'sign-in' ? 'sign-up' : 'sign-in')
  }

  return (
    <SignInFrame title={wording.title}>
      <Form onSubmit={submit}>
        {(submitForm) => (
          <>
            <EmailField
              value={email}
              onChangeText={typing(setEmail)}
              returnKeyType="next"
              editable={isIdle}
              onSubmitEditing={() => (password ? submitForm() : passwordField.current?.focus())}
            />
            <View style={styles.gap} />
            <PasswordField
              ref={passwordField}
              isNew={mode === 'sign-up'}
              value={password}
              onChangeText={typing(setPassword)}
              editable={isIdle}
              onSubmitEditing={submitForm}
            />
            <View style={styles.button}>
              <PrimaryButton
                label={isIdle ? wording.primaryLabel : wording.primaryBusyLabel}
                disabled={!isIdle || emailAddress === '' || password === ''}
                busy={!isIdle}
                onPress={submitForm}
              />
            </View>
          </>
        )}
      </Form>
      <FormError message={error} />
      <TextLink
        prompt={wording.togglePrompt}
        label={wording.toggleAction}
        disabled={!isIdle}
        onPress={toggleMode}
      />
      {mode === 'sign-in' && (
        <TextLink
          label="Forgot password?"
          disabled={!isIdle}
          onPress={() => openPage('/sign-in/reset')}
        />
      )}
    </SignInFrame>
  )
}

const WORDING = {
  'sign-in': {
    title: 'Sign in',
    primaryLabel: 'Sign in',
    primaryBusyLabel: 'Signing in…',
    togglePrompt: 'New here?',
    toggleAction: 'Create an account',
  },
  'sign-up': {
    title: 'Create account',
    primaryLabel: 'Continue',
    primaryBusyLabel: 'Continuing…',
    togglePrompt: 'Already have an account?',
    toggleAction: 'Sign in',
  },
}

const styles = StyleSheet.create({
  gap: { height: space.s2 },
  button: { marginTop: space.s6 },
})
