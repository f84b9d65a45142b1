import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import type { Glyph } from '../glyphs/icons'
import type { DesignTheme } from '../theme/designTheme'
import { icon, space } from '../tokens'
import { V2Text } from '../type/V2Text'

type Props = {
  theme: DesignTheme
  glyph: Glyph
  headline: string
  line?: string
  action?: { label: string; onPress(): void }
  testID?: string
}

/** Stands where a screen or section has nothing to show. */
export function EmptyState({ theme, glyph: Drawing, headline, line, action, testID }: Props) {
  const { ink, tertiary } = theme.color
  return (
    <View testID={testID} style={styles.column}>
      <Drawing color={tertiary} size={icon.empty} />
      <V2Text style="headline" color={ink} extra={styles.headline}>
        {headline}
      </V2Text>
      {line ? (
        <V2Text style="footnote" color={tertiary} extra={styles.line}>
          {line}
        </V2Text>
      ) : null}
      {action && (
        <View style={styles.action}>
          <Button theme={theme} kind="secondary" testID="empty-state-action" {...action} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  column: {
    alignItems: 'center',
    paddingVertical: space.s8,
    paddingHorizontal: space.s6,
    gap: space.s2,
  },
  headline: { marginTop: space.s1, textAlign: 'center' },
  line: { textAlign: 'center' },
  action: { marginTop: space.s3 },
})
