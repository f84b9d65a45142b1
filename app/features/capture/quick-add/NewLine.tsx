import type { UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import type { PhraseRange } from '@fendles/core/dates/phrases/phraseRanges'
import { SendButton } from '@fendles/design/controls/SendButton'
import { RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BoxFrame } from './BoxFrame'
import { HighlightedTextField } from './HighlightedTextField'
import type { LineBox, Saving } from './useLineBox'
import type { LineDraft } from './withText'

type Props<Draft extends LineDraft, Added extends UnfinishedEdit> = {
  kind: 'task' | 'event'
  line: LineBox<Draft>
  /** What the app has understood: the name, and the words that say when. */
  reading: { name: string | null; lit: readonly PhraseRange[] }
  saving: Saving<Draft, Added>
  children: ReactNode
}

const PLACEHOLDERS = { task: 'Add a task', event: 'Add an event' }

/** A box for adding something with a single line of text, such as a task. */
export function NewLine<Draft extends LineDraft, Added extends UnfinishedEdit>(
  props: Props<Draft, Added>,
) {
  const { kind, line, reading, saving, children } = props
  const { accent, secondary } = useTheme().color
  // `line` contains a ref. Destructure it first, because the React Compiler would otherwise treat
  // all of its properties as refs.
  const { field, dictation } = line
  const { isListening, toggle } = dictation
  const send = () => line.send(saving)
  return (
    <BoxFrame name={`New ${kind}`} box={line.box} onClose={line.close}>
      {line.problem && <MessageLine kind="failure" {...line.problem} announce />}
      <View style={styles.box} testID={`new-${kind}`}>
        <HighlightedTextField
          ref={field}
          text={line.draft.text}
          onChangeText={line.type}
          lit={reading.lit}
          onSubmit={send}
          placeholder={PLACEHOLDERS[kind]}
          label={`New ${kind}`}
        />
        <View style={styles.row}>
          {children}
          <View style={styles.buttons}>
            <PlainPressable
              target="glyph"
              aria-label={isListening ? 'Stop dictating' : 'Dictate'}
              onPress={toggle}
            >
              <RecordingSourceIcon color={isListening ? accent : secondary} size={icon.tool} />
            </PlainPressable>
            <SendButton
              label={`Add the ${kind}`}
              disabled={reading.name === null || isListening}
              onPress={send}
              testID={`${kind}-send`}
            />
          </View>
        </View>
      </View>
    </BoxFrame>
  )
}

const styles = StyleSheet.create({
  box: { gap: space.s3, paddingTop: 16, paddingBottom: 12, paddingHorizontal: space.s5 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s2 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: space.s4, marginLeft: 'auto' },
})
