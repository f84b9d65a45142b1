import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { authService } from '../../base/account/authService'
import { EmailField } from './credentialFields'
import { Form } from './Form'
import { FormError } from './FormError'
import { SignInFrame } from './SignInFrame'
import { useSignInFlow } from './signInFlow'
import { useFormAction } from './useFormAction'

export function ResetScreen() {
  const { email, setEmail, proceed } = useSignInFlow()
  const { busy, error, run, typing } = useFormAction<'send'>()
  const emailAddress = email.trim()

  function submit(): void {
    if (emailAddress === '') return
    run('send', async () => proceed(await authService.resetPassword(emailAddress), 'reset'))
  }

  return (
    <SignInFrame
      title="Forgot your password?"
      line="Confirm your email address, then choose a new password."
    >
      <Form onSubmit={submit}>
        {(submitForm) => (
          <>
            <EmailField
              value={email}
              onChangeText={typing(setEmail)}
              returnKeyType="go"
              editable={busy === null}
              onSubmitEditing={submitForm}
            />
            <View style={styles.button}>
              <PrimaryButton
                label={busy === null ? 'Get a code' : 'Getting a code…'}
                disabled={busy !== null || emailAddress === ''}
                busy={busy !== null}
                onPress={submitForm}
              />
            </View>
          </>
        )}
      </Form>
      <FormError message={error} />
    </SignInFrame>
  )
}

const styles = StyleSheet.create({ button: { marginTop: space.s6 } })
