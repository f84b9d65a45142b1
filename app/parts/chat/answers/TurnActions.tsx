import { putOnClipboard } from '@fendles/app/base/frame/putOnClipboard'
import { answerPlainText } from '@fendles/core/chat/answerDocument'
import { AppText } from '@fendles/design'
import { announce } from '@fendles/design/messages/announce'
import { haptic } from '@fendles/design/motion/haptics'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

const COPIED_MS = 1600

type Props = { content: string; retry: { label: string; onPress(): void } | null }

export function TurnActions({ content, retry }: Props) {
  const [isCopied, setIsCopied] = useState(false)
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(setIsCopied, COPIED_MS, false)
    return () => clearTimeout(timer)
  }, [isCopied])

  async function copy(): Promise<void> {
    await putOnClipboard(answerPlainText(content))
    haptic('taskCheck')
    setIsCopied(true)
    announce('Copied')
  }
  if (content.trim() === '' && !retry) return null
  return (
    <View style={styles.actions}>
      {content.trim() !== '' && (
        <TurnAction
          label={isCopied ? '✓ Copied' : 'Copy'}
          spokenLabel="Copy response"
          isDone={isCopied}
          // If copying fails, the label stays unchanged.
          onPress={() => void copy().catch(() => {})}
        />
      )}
      {retry && <TurnAction {...retry} />}
    </View>
  )
}

type ActionProps = { label: string; spokenLabel?: string; isDone?: boolean; onPress(): void }

function TurnAction({ label, spokenLabel, isDone = false, onPress }: ActionProps) {
  const { ink, secondary } = useTheme().color
  return (
    <PlainPressable target="glyph" aria-label={spokenLabel} onPress={onPress}>
      <AppText type="footnote" color={isDone ? ink : secondary}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s4 },
})
