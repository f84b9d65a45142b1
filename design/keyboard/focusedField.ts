import { TextInput } from 'react-native'

export type Field = NonNullable<ReturnType<typeof focusedField>>

export function focusedField() {
  return TextInput.State.currentlyFocusedInput?.() ?? null
}
