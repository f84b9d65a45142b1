import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { AppText } from '@fendles/design'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SentReferenceChips } from './SentReferenceChips'

type Props = {
  message: Pick<ChatDisplayMessage, 'content' | 'pending' | 'referencedItemIds' | 'attachment'>
}

export function UserBubble({ message }: Props) {
  const { accent, onAccent } = useTheme().color
  const { content, pending, referencedItemIds, attachment } = message
  const [isNew] = useState(pending)
  const question = (
    <>
      <View style={[styles.bubble, { backgroundColor: accent }, pending && styles.pending]}>
        <AppText role="heading" aria-level={2} type="callout" color={onAccent} selectable>
          {content}
        </AppText>
      </View>
      <SentReferenceChips noteIds={referencedItemIds} attachment={attachment} />
    </>
  )
  if (!isNew) return <View style={styles.row}>{question}</View>
  return (
    <FadeInOnce durationMs={220} fromTranslateY={-12} style={styles.row}>
      {question}
    </FadeInOnce>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'flex-end', gap: space.s2 },
  bubble: {
    maxWidth: 290,
    paddingHorizontal: 14,
    paddingVertical: 11,
    borderRadius: 18,
    borderBottomRightRadius: 4,
  },
  pending: { opacity: 0.7 },
})
