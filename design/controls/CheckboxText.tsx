import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'

/**
 * The text beside a `Checkbox`, which ticks it too. Screen readers and the keyboard only reach the checkbox, so its
 * label must say the same.
 */
export function CheckboxText({ onToggle, children }: PropsWithChildren<{ onToggle(): void }>) {
  return (
    <PlainPressable aria-hidden tabIndex={-1} target="still" onPress={onToggle} style={styles.text}>
      {children}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({ text: { flex: 1, minHeight: 36, justifyContent: 'center' } })
