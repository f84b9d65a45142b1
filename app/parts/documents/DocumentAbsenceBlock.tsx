import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type Props = {
  headline: string
  line?: string | null
  action?: { label: string; onPress(): void }
}

/** Says what is missing on the page of a thing, such as its text or its location. */
export function DocumentAbsenceBlock({ headline, line, action }: Props) {
  const { secondary } = useTheme().color
  return (
    <View style={[documentStyles.margins, styles.block]}>
      <AppText type="blockTitle">{headline}</AppText>
      {line ? (
        <AppText type="footnote" color={secondary}>
          {line}
        </AppText>
      ) : null}
      {action && <TextButton inset={false} {...action} />}
    </View>
  )
}

const styles = StyleSheet.create({ block: { marginTop: space.s3, gap: space.s2 } })
