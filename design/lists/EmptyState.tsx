import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import type { Glyph } from '../glyphs/icons'
import { useTheme } from '../theme/useTheme'
import { icon, size, space } from '../tokens'
import { AppText } from '../type/AppText'

type Action = { label: string; onPress(): void }

type Props = {
  glyph: Glyph
  headline: string
  line?: string
  action?: Action
  otherAction?: Action
  /** For a state that the page doesn't begin with, such as a search without results or something that is gone. */
  announce?: boolean
  testID?: string
}

export function EmptyState({ glyph: Drawing, headline, line, testID, ...props }: Props) {
  const { action, otherAction, announce } = props
  const { tertiary } = useTheme().color
  return (
    <View testID={testID} style={styles.column}>
      <Drawing color={tertiary} size={icon.empty} />
      <AppText type="headline" role={announce ? 'status' : undefined} style={styles.headline}>
        {headline}
      </AppText>
      {line ? (
        <AppText type="footnote" color={tertiary} style={styles.line}>
          {line}
        </AppText>
      ) : null}
      {action && (
        <View style={styles.action}>
          <Button kind="secondary" testID="empty-state-action" {...action} />
        </View>
      )}
      {otherAction && <Button kind="tertiary" {...otherAction} />}
    </View>
  )
}

const styles = StyleSheet.create({
  column: {
    alignItems: 'center',
    paddingVertical: space.s8,
    paddingHorizontal: space.s6,
    gap: space.s2,
    alignSelf: 'center',
    // Shorter lines, so that the last one doesn't contain just a single word.
    maxWidth: size.cardLarge + 2 * space.s6,
  },
  // Breaks words that don't fit on one line.
  headline: { marginTop: space.s1, textAlign: 'center', maxWidth: '100%' },
  line: { textAlign: 'center', maxWidth: '100%' },
  action: { marginTop: space.s3 },
})
