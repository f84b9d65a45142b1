import { TextInput } from 'react-native'

export type Field = NonNullable<ReturnType<typeof focusedField>>

/** The text input that has the focus, or null. */
export function focusedField() {
  return TextInput.State.currentlyFocusedInput?.() ?? null
}
