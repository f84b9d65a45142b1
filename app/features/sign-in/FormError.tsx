import { grid } from '@fendles/design/grid'
import { MessageLine, MIN_MESSAGE_HEIGHT } from '@fendles/design/messages/MessageLine'
import { useFontScale } from '@fendles/design/type/fontScale'
import { StyleSheet, View } from 'react-native'

/** The height of two lines of text is always reserved, so that an error doesn't move the content below. */
const MIN_HEIGHT = MIN_MESSAGE_HEIGHT + 8

export function FormError({ message }: { message: string | null }) {
  return (
    <View style={[styles.room, { minHeight: MIN_HEIGHT * useFontScale() }]}>
      {message !== null && <MessageLine kind="failure" text={message} announce />}
    </View>
  )
}

const styles = StyleSheet.create({
  // Cancels most of the margin of `MessageLine`.
  room: { marginHorizontal: -grid.margin + 4, marginVertical: 4 },
})
