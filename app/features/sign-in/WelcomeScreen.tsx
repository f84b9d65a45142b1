import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { openPage } from '../../base/frame/navigation/openPage'
import { PageTitle } from '../../base/frame/PageTitle'
import { ProviderButtons } from './ProviderButtons'
import { SIGN_IN_MAX_WIDTH } from './SignInFrame'
import { TermsLine } from './TermsLine'
import { TextLink } from './TextLink'
import { useSingleSignOn } from './useSingleSignOn'
import { WelcomePicture } from './WelcomePicture'

export function WelcomeScreen() {
  const insets = useSafeAreaInsets()
  const isWide = useWindowDimensions().width > 1.5 * SIGN_IN_MAX_WIDTH
  const { busy, error, signOn } = useSingleSignOn()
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
})
