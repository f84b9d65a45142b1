import { KeyboardController } from 'react-native-keyboard-controller'

/** Closes the keyboard even if no text field has the focus any more. */
export function dismissKeyboardNatively(): void {
  KeyboardController.dismiss().catch(() => {})
}
