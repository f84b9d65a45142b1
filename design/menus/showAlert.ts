import { Alert } from 'react-native'
import { alertMode } from './alertMode'

export type AlertChoice = {
  text: string
  style?: 'cancel' | 'destructive' | 'default'
  onPress?(): void
}

export type AlertWording = {
  title: string
  message?: string
  /** Without any, the alert only has an OK button. */
  buttons?: AlertChoice[]
  /** Called when the alert closes without a button being pressed. */
  onDismiss?(): void
}

export function showAlert({ title, message, buttons, onDismiss }: AlertWording): void {
  const userInterfaceStyle = alertMode()
  Alert.alert(title, message, buttons, { cancelable: true, onDismiss, userInterfaceStyle })
}
