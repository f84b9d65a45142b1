import { Field, type FieldProps } from './Field'

type Props = Omit<FieldProps, 'label' | 'placeholder'> & { label?: string }

export function EmailField(field: Props) {
  return (
    <Field
      label="Email"
      placeholder="name@example.com"
      autoComplete="username"
      keyboardType="email-address"
      autoCapitalize="none"
      autoCorrect={false}
      {...field}
    />
  )
}

/** If `isNew` is set, password managers suggest a new password. Otherwise they fill in the saved one. */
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
