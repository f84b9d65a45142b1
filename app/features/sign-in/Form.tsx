import type { ReactNode } from 'react'
import { View } from 'react-native'

export type FormProps = {
  /** The email address that browsers save the new password for. Only needed if the form has no email field. */
  username?: string
  onSubmit(): void
  children: (submit: () => void) => ReactNode
}

/** Phones need no form element. `Form.web.tsx` has one, for the browser's password manager and the Enter key. */
export function Form({ onSubmit, children }: FormProps) {
  return <View>{children(onSubmit)}</View>
}
