import type { ReactNode } from 'react'
import { View } from 'react-native'

export type FormProps = {
  /** The account that the password belongs to, if the form has no field for it. */
  username?: string
  onSubmit(): void
  children: (submit: () => void) => ReactNode
}

export function Form({ onSubmit, children }: FormProps) {
  return <View>{children(onSubmit)}</View>
}
