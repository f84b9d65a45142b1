import { titleCommit } from '@fendles/core/tasks/titleCommit'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import {
  MAX_FONT_SIZE_MULTIPLIER,
  type TextStyleName,
  textStyle,
} from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  name: string
  /** For screen readers. */
  label: string
  type: TextStyleName
  done: boolean
  /** Gives whether the new name was taken. */
  onRename(name: string): Promise<boolean>
  testID?: string
}

/** `was`: the name when the person began. */
type Draft = { text: string; was: string; isTyping: boolean }

/** A name that one writes over in its place. */
export function NameField({ name, label, type, done, onRename, testID }: Props) {
  const { ink, tertiary } = useTheme().color
  const [draft, setDraft] = useState<Draft | null>(null)
  // A new name shows until the library has it, but what is changed elsewhere never shows late.
  const text = draft && (draft.isTyping || draft.was === name) ? draft.text : name

  async function finish(): Promise<void> {
    const commit = draft ? titleCommit(draft.was, draft.text) : null
    if (!draft || commit?.kind !== 'rename') {
      setDraft(null)
      return
    }
    setDraft({ text: commit.name, was: name, isTyping: false })
    if (!(await onRename(commit.name))) setDraft(null)
  }

  return (
    <View style={styles.field}>
      {/* The field is as high as these words, on every platform. */}
      <AppText aria-hidden type={type} style={styles.measure}>{`${text}\u200b`}</AppText>
      <AppTextInput
        multiline
        scrollEnabled={false}
        value={text}
        onFocus={() => setDraft({ text, was: name, isTyping: true })}
        onChangeText={(typed) => setDraft({ was: name, ...draft, text: typed, isTyping: true })}
        onBlur={() => void finish()}
        // Return ends the edit. In browsers it only does with something to call.
        blurOnSubmit
        onSubmitEditing={() => {}}
        returnKeyType="done"
        aria-label={label}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        testID={testID}
        style={[
          styles.input,
          textStyle(type),
          { color: done ? tertiary : ink },
          done && styles.done,
        ]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flex: 1 },
  measure: { opacity: 0 },
  input: { ...StyleSheet.absoluteFill, padding: 0, textAlignVertical: 'top' },
  done: { textDecorationLine: 'line-through' },
})
