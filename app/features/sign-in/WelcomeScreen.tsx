import type { SsoProvider } from '@fendles/core/wire/signIn'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { Linking, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { authService } from '../../base/account/authService'
import { finishSingleSignOn, openSingleSignOn, type SignOn } from '../../base/account/singleSignOn'
import { PRIVACY_URL, TERMS_URL } from '../../base/config/buildConfig'
import { dropFromAddress } from '../../base/frame/navigation/dropFromAddress'
import { openPage } from '../../base/frame/navigation/openPage'
import { PageTitle } from '../../base/frame/PageTitle'
import { ProviderButtons } from './ProviderButtons'
import { SIGN_IN_MAX_WIDTH } from './SignInFrame'
import { useSignInFlow } from './signInFlow'
import { TextLink } from './TextLink'
import { useFormAction } from './useFormAction'
import { WelcomePicture } from './WelcomePicture'

export function WelcomeScreen() {
  const insets = useSafeAreaInsets()
  const isWide = useWindowDimensions().width > 1.5 * SIGN_IN_MAX_WIDTH
  const { busy, error, signOn } = useSingleSignOn()
  const { request } = useSignInFlow()
  const isIdle = busy === null
  return (
    <ScrollView
      contentContainerStyle={[
        styles.page,
        { paddingTop: insets.top + space.s6, paddingBottom: insets.bottom + space.s4 },
      ]}
    >
      <PageTitle title="Fendles" />
      <View style={isWide ? styles.sideBySide : styles.stacked}>
        <WelcomePicture />
        <View style={isWide && styles.side}>
          <AppText role="heading" type="largeTitle" style={styles.wordmark}>
            Fendles
          </AppText>
          <TaglineOrError error={error} />
          <ProviderButtons
            disabled={!isIdle}
            onProvider={signOn}
            onEmail={() => openPage('/sign-in/email?create')}
          />
          <TextLink
            prompt="Already have an account?"
            label="Sign in"
            disabled={!isIdle}
            onPress={() => openPage('/sign-in/email')}
          />
          {request && (
            <TextLink
              prompt="Waiting for a code?"
              label="Enter it"
              disabled={!isIdle}
              onPress={() => openPage('/sign-in/code')}
            />
          )}
          <TermsLine />
        </View>
      </View>
    </ScrollView>
  )
}

/** An error replaces the tagline, so that the buttons don't move. */
function TaglineOrError({ error }: { error: string | null }) {
  const { danger, secondary } = useTheme().color
  return (
    <AppText
      type="body"
      role={error ? 'alert' : undefined}
      color={error ? danger : secondary}
      style={styles.statement}
    >
      {error ?? 'Keep what you find.\nFind what you keep.'}
    </AppText>
  )
}

function TermsLine() {
  const { tertiary } = useTheme().color
  if (TERMS_URL === null && PRIVACY_URL === null) return null
  return (
    <AppText type="footnote" color={tertiary} style={styles.terms}>
      {'By continuing you accept our '}
      <LegalWord label="terms of use" url={TERMS_URL} />
      {' and '}
      <LegalWord label="privacy notice" url={PRIVACY_URL} />
    </AppText>
  )
}

function LegalWord({ label, url }: { label: string; url: string | null }) {
  if (url === null) return label
  return (
    <AppText role="link" style={styles.link} onPress={() => void Linking.openURL(url)}>
      {label}
    </AppText>
  )
}

function useSingleSignOn() {
  // Browsers return from the provider's page with a ticket in the URL.
  const { ticket } = useLocalSearchParams<{ ticket?: string }>()
  const { proceed } = useSignInFlow()
  const { busy, error, run } = useFormAction<SsoProvider | 'return'>()

  async function finish(signOn: SignOn | null): Promise<void> {
    if (signOn)
      await proceed(await authService.redeemTicket(signOn.ticket, signOn.verifier), 'sign-in')
  }

  const takeTicket = useEffectEvent((returned: string) => {
    dropFromAddress('ticket')
    run('return', () => finish(finishSingleSignOn(returned)))
  })
  useEffect(() => {
    if (ticket !== undefined) takeTicket(ticket)
  }, [ticket])

  const signOn = (provider: SsoProvider) =>
    run(provider, async () => finish(await openSingleSignOn(provider)))
  return { busy, error, signOn }
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', paddingHorizontal: layout.gutter },
  stacked: {
    flexGrow: 1,
    width: '100%',
    maxWidth: SIGN_IN_MAX_WIDTH,
    alignSelf: 'center',
    justifyContent: 'center',
    gap: space.s6,
  },
  sideBySide: { flexDirection: 'row', justifyContent: 'center', gap: 2 * space.s10 },
  side: { flex: 1, maxWidth: SIGN_IN_MAX_WIDTH },
  wordmark: { fontSize: 40, lineHeight: 46 },
  statement: { marginTop: space.s1, marginBottom: space.s6 },
  terms: { marginTop: space.s2, textAlign: 'center' },
  link: { textDecorationLine: 'underline' },
})
