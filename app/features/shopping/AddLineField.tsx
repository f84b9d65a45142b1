import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { announce } from '@fendles/design/messages/announce'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '@fendles/design/type/typeScale'
import { useRef, useState } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'

const MAX_LINE_LENGTH = 200

/** The keyboard stays open for the next line. */
export function AddLineField({ onAdd }: { onAdd(text: string): Promise<boolean> }) {
  const { ink, tertiary, accent, well } = useTheme().color
  const input = useRef<TextInputInstance>(null)
  const [text, setText] = useState('')

  async function add(): Promise<void> {
    input.current?.focus()
    if (text.trim() === '') return
    setText('')
    const isAdded = await onAdd(text)
    // Restore the text if it couldn't be saved, unless something new was typed in the meantime.
    if (isAdded) announce(`Added ${text.trim()}`)
    else setText((typed) => typed || text)
  }

  return (
    <View style={[styles.field, { backgroundColor: well }]}>
      <AppTextInput
        ref={input}
        value={text}
        onChangeText={setText}
        onSubmitEditing={() => void add()}
        submitBehavior="submit"
        returnKeyType="done"
        maxLength={MAX_LINE_LENGTH}
        placeholder={SHOPPING_WORDING.addSomething}
        placeholderTextColor={tertiary}
        aria-label={SHOPPING_WORDING.addSomething}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        testID="shopping-add"
        style={[styles.input, { color: ink }]}
      />
      <PlainPressable
        target="glyph"
        aria-label="Add"
        onPress={() => void add()}
        testID="shopping-add-button"
        style={styles.button}
      >
        <CapturePlusIcon color={text.trim() === '' ? tertiary : accent} size={icon.row} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flexDirection: 'row', alignItems: 'center', borderRadius: radius.md },
  input: {
    ...textStyle('body'),
    flex: 1,
    // Browsers give text fields a minimum width.
    minWidth: 0,
    minHeight: size.button,
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
  },
  button: { width: size.button, alignItems: 'center' },
})
