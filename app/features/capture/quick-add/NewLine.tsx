import { RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import type { ReactNode, Ref } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import type { Run } from '../../../base/dates/event-phrases/textRuns'
import { LitField } from './LitField'
import { SendButton } from './SendButton'

type Props = {
  kind: 'task' | 'event'
  field: Ref<TextInputInstance>
  text: string
  /** The words that say when. */
  lit: readonly Run[]
  canSend: boolean
  problem: { text: string; action?: { label: string; onPress(): void } } | null
  dictation: { isListening: boolean; toggle(): void }
  onChangeText(text: string): void
  onSend(): void
  /** What else it has, as chips. */
  children: ReactNode
}

const PLACEHOLDERS = { task: 'Add a task', event: 'Add an event' }

/** One line of words, with what they and the person say of the new thing. */
export function NewLine({ field, kind, canSend, problem, dictation, children, ...line }: Props) {
  const { onSend } = line
  const { accent, secondary } = useTheme().color
  const { isListening, toggle } = dictation
  return (
    <>
      {problem && <MessageLine kind="failure" {...problem} announce />}
      <View style={styles.box} testID={`new-${kind}`}>
        <LitField
          ref={field}
          text={line.text}
          onChangeText={line.onChangeText}
          lit={line.lit}
          onSubmit={onSend}
          placeholder={PLACEHOLDERS[kind]}
          label={`New ${kind}`}
        />
        <View style={styles.row}>
          {children}
          <View style={styles.buttons}>
            <PlainPressable
              target="glyph"
              aria-label="Dictate"
              aria-pressed={isListening}
              onPress={toggle}
            >
              <RecordingSourceIcon color={isListening ? accent : secondary} size={icon.tool} />
            </PlainPressable>
            <SendButton
              label={`Add the ${kind}`}
              disabled={!canSend || isListening}
              onPress={onSend}
              testID={`${kind}-send`}
            />
          </View>
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  box: { gap: space.s3, paddingTop: 16, paddingBottom: 12, paddingHorizontal: space.s5 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s2 },
  // After the chips, or on a line of its own.
  buttons: { flexDirection: 'row', alignItems: 'center', gap: space.s4, marginLeft: 'auto' },
})
