import { AppText } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { Redirect, useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { auth, useAuth } from '../../base/account/auth'
import { authService } from '../../base/account/authService'
import { runSignOut } from '../../base/account/signOut'
import { DEV_SIGN_IN_ENABLED } from '../../base/config/buildConfig'
import { showMessage } from '../../base/frame/appMessage'
import { dropFromAddress } from '../../base/frame/navigation/dropFromAddress'
import { openHome } from '../../base/frame/navigation/openTab'
import { getPhoneRuntime } from '../../base/library/phoneRuntime'
import { phoneSessionDeps } from '../../base/library/phoneSessionDeps'
import { DEV_SIGN_IN_FAILED, type DevSignIn, readDevSignIn } from './devSignIn'
import { SIGN_IN_MAX_WIDTH } from './SignInFrame'
import { TextLink } from './TextLink'

/** Signs in with the ticket from a one-time link. Only for development builds. */
export function DevSignInScreen() {
  const parameters = useLocalSearchParams()
  const [signIn] = useState(() => (DEV_SIGN_IN_ENABLED ? readDevSignIn(parameters) : null))
  useEffect(() => dropFromAddress('ticket', 'name'), [])
  return signIn ? <Redeem {...signIn} /> : <Redirect href="/" />
}

function Redeem({ ticket, name }: DevSignIn) {
  const { secondary } = useTheme().color
  const [signedIn] = useState(useAuth())
  const [isAsking, setAsking] = useState(signedIn !== null)

  const redeem = useEffectEvent(() => void signInWithTicket(ticket))
  useEffect(() => {
    if (!isAsking) redeem()
  }, [isAsking])

  if (!isAsking) {
    return (
      <View style={styles.column}>
        <AppText type="callout" color={secondary}>
          {name ? `Signing in as ${name}…` : 'Signing in…'}
        </AppText>
      </View>
    )
  }
  return (
    <View style={styles.column}>
      <AppText type="title" role="heading">
        {name ? `Sign in as ${name}?` : 'Sign in to another account?'}
      </AppText>
      <AppText type="callout" color={secondary}>
        {`This signs out ${signedIn?.emailAddress}. Unsent changes are sent first.`}
      </AppText>
      <View style={styles.buttons}>
        <PrimaryButton label="Switch" onPress={() => setAsking(false)} />
        <TextLink label="Stay signed in" onPress={() => openHome()} />
      </View>
    </View>
  )
}

const NOT_SWITCHED = 'The one-time sign-in link didn’t work. You’re still signed in.'

/** The current person stays signed in until the server has accepted the ticket. */
async function signInWithTicket(ticket: string): Promise<void> {
  try {
    const answer = await authService.redeemTicket(ticket)
    if (answer.status !== 'complete')
      throw new Error('The one-time ticket did not complete the sign-in.')
    const signIn = () => auth.signIn(answer)
    const signedIn = auth.getPerson()
    const runtime = getPhoneRuntime()
    if (signedIn === null) await signIn()
    else if (signedIn.id !== answer.person.id) {
      await runSignOut({ ...phoneSessionDeps(runtime), signOut: signIn })
    } else {
      await signIn()
      // The library may have been closed when the last session ended.
      await runtime.take('try_again')
    }
  } catch (error) {
    console.warn('[dev-sign-in] one-time sign-in failed:', error)
    const isSignedOut = auth.getPerson() === null
    showMessage({ kind: 'failure', text: isSignedOut ? DEV_SIGN_IN_FAILED : NOT_SWITCHED })
  }
  openHome()
}

const styles = StyleSheet.create({
  column: {
    flex: 1,
    width: '100%',
    maxWidth: SIGN_IN_MAX_WIDTH,
    alignSelf: 'center',
    justifyContent: 'center',
    paddingHorizontal: layout.gutter,
    gap: space.s2,
  },
  buttons: { marginTop: space.s5, gap: space.s2 },
})
