import { createElement, type FormEvent, useState } from 'react'
import type { FormProps } from './Form'

/** A form that the browser knows as one: it submits on Enter, and password managers offer to save. */
export function Form({ username, onSubmit, children }: FormProps) {
  const [form, setForm] = useState<HTMLFormElement | null>(null)
  const submit = () => form?.requestSubmit()
  return createElement(
    'form',
    {
      ref: setForm,
      method: 'post',
      // The server's words about an address are clearer than the browser's bubble.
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
