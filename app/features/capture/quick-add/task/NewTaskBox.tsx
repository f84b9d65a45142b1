import { RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import type { Ref } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import { DayChip } from '../DayChip'
import { LitField } from '../LitField'
import { SendButton } from '../SendButton'
import type { TaskReading } from './taskDraft'

type Props = {
  field: Ref<TextInputInstance>
  text: string
  reading: TaskReading
  problem: { text: string; action?: { label: string; onPress(): void } } | null
  onChangeText(text: string): void
  onRemoveDay(): void
  onSend(): void
  dictation: { isListening: boolean; toggle(): void }
}

/** One line of words, with the day that they give the task. */
export function NewTaskBox({ field, text, reading, problem, dictation, ...on }: Props) {
  const { accent, secondary } = useTheme().color
  const { isListening, toggle } = dictation
  return (
    <>
      {problem && <MessageLine kind="failure" {...problem} announce />}
      <View style={styles.box} testID="new-task">
        <LitField
          ref={field}
          text={text}
          onChangeText={on.onChangeText}
          lit={reading.lit}
          onSubmit={on.onSend}
          placeholder="Add a task"
          label="New task"
        />
        <View style={styles.row}>
          <View style={styles.chips}>
            {reading.dayLabel && <DayChip label={reading.dayLabel} onRemove={on.onRemoveDay} />}
          </View>
          <PlainPressable
            target="glyph"
            aria-label="Dictate"
            aria-pressed={isListening}
            onPress={toggle}
          >
            <RecordingSourceIcon color={isListening ? accent : secondary} size={icon.tool} />
          </PlainPressable>
          <SendButton
            label="Add the task"
            disabled={reading.name === null || isListening}
            onPress={on.onSend}
            testID="task-send"
          />
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  box: { gap: space.s3, paddingTop: 16, paddingBottom: 12, paddingHorizontal: space.s5 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s4 },
  chips: { flex: 1, flexDirection: 'row' },
})
