import type { KeptText } from '@fendles/client/note-text/keptText'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { KEPT_TEXT_ACTIONS, whyKeptWording } from './keptTextWording'

type Props = { text: KeptText; onKeep(): void; onDiscard(): void }

/** Text that can't be added to its note any more. */
export function KeptTextCard({ text, onKeep, onDiscard }: Props) {
  const { secondary } = useTheme().color
  return (
    <Card extra={styles.card} testID="kept-text">
      <AppText type="body" numberOfLines={6}>
        {markdownToPreviewText(text.body) || text.title}
      </AppText>
      <AppText type="footnote" color={secondary}>
        {whyKeptWording(text)}
      </AppText>
      <View style={styles.buttons}>
        <Button kind="secondary" label={KEPT_TEXT_ACTIONS.keep} onPress={onKeep} />
        <Button kind="tertiary" label={KEPT_TEXT_ACTIONS.discard} onPress={onDiscard} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.s2, marginBottom: space.s3 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', marginTop: space.s1 },
})
