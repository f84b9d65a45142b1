import type { ReactNode } from 'react'
import { View } from 'react-native'

export type FormProps = {
  /** Whose password it is, when the form has no field for that. */
  username?: string
  onSubmit(): void
  /** Gets what its button and its fields call to submit. */
  children: (submit: () => void) => ReactNode
}

/** Fields that are filled in together. Browsers need the twin of this file. */
export function Form({ onSubmit, children }: FormProps) {
  return <View>{children(onSubmit)}</View>
}
