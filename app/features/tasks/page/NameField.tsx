import { useUnfinishedEdit } from '@fendles/app/base/library/useUnfinishedEdit'
import type { ThingId } from '@fendles/core/ids/recordId'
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
import { useKeepOnPage } from './useKeptTask'

type Props = {
  taskId: ThingId
  name: string
  label: string
  type: TextStyleName
  done: boolean
  /** Returns whether the task was renamed. */
  onRename(name: string): Promise<boolean>
  testID?: string
}

type Draft = {
  text: string
  /** The name before the person changed it. */
  was: string
  isTyping: boolean
}

export function NameField({ taskId, name, label, type, done, onRename, testID }: Props) {
  const { ink, tertiary } = useTheme().color
  const [draft, setDraft] = useState<Draft | null>(null)
  // The new name has been saved. Drop the draft, so that later changes from other devices are shown.
  if (draft && !draft.isTyping && draft.was !== name) setDraft(null)
  const text = draft?.text ?? name

  function write(typed: string): void {
    const was = draft?.isTyping ? draft.was : text
    setDraft({ text: typed, was, isTyping: true })
  }

  const commit = draft?.isTyping ? titleCommit(draft.was, draft.text) : null
  const newName = commit?.kind === 'rename' ? commit.name : null
  /** Returns whether a new name was saved. */
  async function finish(): Promise<boolean> {
    if (!draft?.isTyping) return false
    setDraft(newName === null ? null : { text: newName, was: name, isTyping: false })
    const isSaved = newName !== null && (await onRename(newName))
    if (!isSaved) setDraft(null)
    return isSaved
  }
  const field = { kind: 'task name', id: taskId, over: name } as const
  const edit = newName === null ? null : { ...field, text: newName }
  useUnfinishedEdit(edit, finish)
  const keepOnPage = useKeepOnPage(taskId)

  return (
    <View style={styles.field}>
      {/* Invisible. Makes the field as high as its text, on all platforms. */}
      <AppText aria-hidden type={type} style={styles.measure}>{`${text}\u200b`}</AppText>
      <AppTextInput
        multiline
        scrollEnabled={false}
        value={text}
        onChangeText={write}
        onFocus={keepOnPage.begin}
        onBlur={() => void finish().then(keepOnPage.end)}
        blurOnSubmit
        // Without this handler, the Return key would also add a line break in browsers.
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
