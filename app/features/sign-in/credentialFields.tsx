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
