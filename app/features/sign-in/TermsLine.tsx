import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { Linking, StyleSheet } from 'react-native'
import { PRIVACY_URL, TERMS_URL } from '../../base/config/buildConfig'

export function TermsLine() {
  const { tertiary } = useTheme().color
  if (TERMS_URL === null && PRIVACY_URL === null) return null
  return (
    <AppText type="footnote" color={tertiary} style={styles.line}>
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

const styles = StyleSheet.create({
  line: { marginTop: space.s2, textAlign: 'center' },
  link: { textDecorationLine: 'underline' },
})
