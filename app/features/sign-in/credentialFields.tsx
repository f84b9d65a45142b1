import { Field, type FieldProps } from './Field'

type Props = Omit<FieldProps, 'label' | 'placeholder'> & { label?: string }

export function EmailField(field: Props) {
  return (
    <Field
      label="E-mail"
      placeholder="name@example.com"
      autoComplete="username"
      keyboardType="email-address"
      autoCapitalize="none"
      autoCorrect={false}
      {...field}
    />
  )
}

/** `isNew` lets a password manager suggest one; else it fills in the saved one. */
export function PasswordField({ isNew, ...field }: Props & { isNew: boolean }) {
  return (
    <Field
      label="Password"
      secret
      placeholder={isNew ? '8+ characters' : 'Your password'}
      autoComplete={isNew ? 'new-password' : 'current-password'}
      autoCapitalize="none"
      autoCorrect={false}
      returnKeyType="go"
      {...field}
    />
  )
}
