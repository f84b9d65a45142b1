import type { UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, ringInside, size, space } from '@fendles/design/tokens'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useUnfinishedEdit } from '../../base/library/useUnfinishedEdit'

type Props = {
  label: string
  /** Describes the unfinished text, which is stored in case the app closes. */
  editOf(text: string): UnfinishedEdit
  onAdd(name: string): Promise<boolean>
  onFocus?(): void
  onBlur?(): void
  last: boolean
  testID: string
}

/** The keyboard stays open, so that several tasks can be added one after another. */
export function AddTaskLine({ label, editOf, onAdd, onFocus, onBlur, last, testID }: Props) {
  const { ink, tertiary, accent, hairlineOnCard } = useTheme().color
  const [name, setName] = useState('')

  async function add(): Promise<void> {
    if (name.trim() === '') return
    setName('')
    const isAdded = await onAdd(name)
    if (!isAdded) setName((typed) => typed || name)
  }
  useUnfinishedEdit(name.trim() === '' ? null : editOf(name), add)

  return (
    <View style={styles.row}>
      <View style={styles.lead}>
        <CapturePlusIcon color={accent} size={icon.row} />
      </View>
      <AppTextInput
        value={name}
        onChangeText={setName}
        onSubmitEditing={() => void add()}
        onFocus={onFocus}
        onBlur={onBlur}
        submitBehavior="submit"
        returnKeyType="done"
        placeholder={label}
        placeholderTextColor={tertiary}
        aria-label={label}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        testID={testID}
        style={[styles.input, { color: ink }]}
      />
      {!last && <RowSeparator color={hairlineOnCard} left={layout.gutter} right={0} />}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    ...ringInside,
    borderRadius: radius.md,
  },
  lead: { width: size.check, alignItems: 'center' },
  input: { ...textStyle('subhead'), flex: 1, minHeight: layout.rowDense, padding: 0 },
})
