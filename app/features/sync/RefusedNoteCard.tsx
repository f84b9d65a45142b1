import type { RefusedNote } from '@fendles/client/upload/refusedNotes'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { nameAndPreview } from './refusedNoteText'
import type { SyncActions } from './syncActions'

type Props = { note: RefusedNote; actions: SyncActions }

export function RefusedNoteCard({ note, actions }: Props) {
  const { danger, secondary } = useTheme().color
  const { name, preview } = nameAndPreview(note)
  return (
    <Card extra={styles.card}>
      <AppText type="headline" numberOfLines={2}>
        {name}
      </AppText>
      {preview !== '' && (
        <AppText type="footnote" color={secondary} numberOfLines={2}>
          {preview}
        </AppText>
      )}
      <AppText type="footnote" color={danger}>
        {note.reason?.trim() || 'The server gave no reason.'}
      </AppText>
      <View style={styles.buttons}>
        <Button kind="secondary" label="Try again" onPress={() => actions.sendAgain(note)} />
        <Button kind="tertiary" label="Copy words" onPress={() => actions.copyText(note)} />
        <Button kind="tertiary" label="Remove" onPress={() => actions.remove(note)} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.s2, marginBottom: space.s3 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', marginTop: space.s1 },
})
