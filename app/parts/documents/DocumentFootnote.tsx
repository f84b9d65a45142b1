import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { documentStyles } from './documentStyles'

export function DocumentFootnote({ text }: { text: string }) {
  return (
    <AppText
      type="footnote"
      color={useTheme().color.tertiary}
      style={[documentStyles.margins, styles.footnote]}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({ footnote: { marginTop: space.s5, marginBottom: space.s2 } })
