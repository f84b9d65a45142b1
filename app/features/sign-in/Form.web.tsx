import { createElement, type FormEvent, useState } from 'react'
import type { FormProps } from './Form'

/** A real HTML form, so that Enter submits it and password managers offer to save the password. */
export function Form({ username, onSubmit, children }: FormProps) {
  const [form, setForm] = useState<HTMLFormElement | null>(null)
  const submit = () => form?.requestSubmit()
  return createElement(
    'form',
    {
      ref: setForm,
      method: 'post',
      // The server's messages about an invalid email address are clearer than the browser's.
      noValidate: true,
      style: { display: 'flex', flexDirection: 'column' },
      onSubmit: (event: FormEvent) => {
        event.preventDefault()
        onSubmit()
      },
    },
    username !== undefined &&
      createElement('input', {
        autoComplete: 'username',
        value: username,
        readOnly: true,
        hidden: true,
      }),
    children(submit),
  )
}
