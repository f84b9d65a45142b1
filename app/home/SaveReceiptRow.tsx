import { MessageLine } from '@fendles/design/messages/MessageLine'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import type { SaveReceipt } from '../capture/receipt/saveReceipt'

type Props = { receipt: SaveReceipt; onUndo(): unknown }

/** What was saved last, and where it went. */
export function SaveReceiptRow({ receipt: { noteIds, words }, onUndo }: Props) {
  const theme = useTheme()
  const [noteId, ...others] = noteIds
  const openNote = () => router.push(`/note/${noteId}`)
  return (
    <View style={[styles.card, cardSurface(theme)]}>
      <MessageLine
        kind="receipt"
        text={words}
        action={{ label: 'Undo', onPress: onUndo }}
        onOpen={others.length === 0 ? openNote : undefined}
        announce
        testID="save-receipt"
      />
    </View>
  )
}

const styles = StyleSheet.create({ card: { borderRadius: radius.lg } })
