import { asLine, asQuestion, asSentence } from './typography'

type Question = {
  question: string
  body: string
  confirm: string
  cancel?: string
  destructive?: boolean
}

/** The content of a confirmation alert. */
export type Decision = {
  title: string
  body: string
  buttons: [{ label: string; style: 'cancel' }, { label: string; style?: 'destructive' }]
}

export function decision(parts: Question): Decision {
  const { question, body, confirm, cancel = 'Cancel', destructive = false } = parts
  return {
    title: asQuestion(question),
    body: asSentence(body),
    buttons: [
      { label: asLine(cancel), style: 'cancel' },
      { label: asLine(confirm), ...(destructive && { style: 'destructive' }) },
    ],
  }
}
