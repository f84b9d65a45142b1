import type { ReactNode } from 'react'
import { View } from 'react-native'

export type FormProps = {
  /** The account that the password belongs to, if the form has no field for it. */
  username?: string
  onSubmit(): void
  /** Receives the function that submits the form. */
  children: (submit: () => void) => ReactNode
}

/** Fields that are submitted together. The version for browsers is in the `.web` file. */
export function Form({ onSubmit, children }: FormProps) {
  return <View>{children(onSubmit)}</View>
}
