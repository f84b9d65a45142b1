import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { ACTION } from '@fendles/core/wording/action'
import { AppText, Button } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { shareNoteFile } from '../fileActions'
import { fileName, fileType } from '../noteFileTiles'

type Props = {
  file: NoteFile
  problem?: string
  onRetry?(): void
}

/** Shown in place of a file that can't be displayed here. */
export function FileCard({ file, problem, onRetry }: Props) {
  const client = useClient()
  const { secondary, card } = useTheme().color
  const button = onRetry
    ? { label: ACTION.tryAgain, onPress: onRetry }
    : { label: 'Open in another app', onPress: () => shareNoteFile(client, file) }
  return (
    <View style={styles.page}>
      <View style={[styles.type, { backgroundColor: card }]}>
        <AppText type="headline">{fileType(file)}</AppText>
      </View>
      <AppText type="subhead" numberOfLines={2} style={styles.centered}>
        {fileName(file)}
      </AppText>
      {problem && (
        <AppText type="footnote" color={secondary} role="alert" style={styles.centered}>
          {problem}
        </AppText>
      )}
      <Button kind="secondary" {...button} />
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s4,
    padding: space.s8,
  },
  type: {
    width: 96,
    height: 96,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
  },
  centered: { textAlign: 'center' },
})
