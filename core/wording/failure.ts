import { asLine, SEPARATOR } from './typography'

type Failure = {
  verb: string
  object?: string
  detail?: string
}

/** "Couldn’t save that note · still here" */
export function failure({ verb, object, detail }: Failure): string {
  const what = object?.trim() ? ` ${object}` : ''
  const reassurance = detail?.trim() ? `${SEPARATOR}${detail}` : ''
  return asLine(`Couldn’t ${verb}${what}${reassurance}`)
}
