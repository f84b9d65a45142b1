import type { ThingId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { usePutOffSuggestion } from './taskActions'

/** The button for hiding a suggested task for a week. */
export function NotNow({ taskId, title }: { taskId: ThingId; title: string }) {
  const putOff = usePutOffSuggestion()
  return (
    <PlainPressable
      target="chip"
      aria-label={`Not now, ${title}`}
      onPress={() => putOff(taskId)}
      style={styles.answer}
    >
      <AppText type="subhead" color={useTheme().color.accent}>
        Not now
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  answer: { minHeight: layout.rowDense, justifyContent: 'center' },
})
