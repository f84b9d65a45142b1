import type { ReactNode } from 'react'
import { View } from 'react-native'

export type FormProps = {
  /** The email address that browsers save the new password for. Only needed if the form has no email field. */
  username?: string
  onSubmit(): void
  children: (submit: () => void) => ReactNode
}

export function Form({ onSubmit, children }: FormProps) {
  return <View>{children(onSubmit)}</View>
}
