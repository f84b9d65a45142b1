import { asLine, SEPARATOR } from './typography'

type Failure = {
  verb: string
  object?: string
  still?: string
}

/** "Couldn’t save that note · still here" */
export function failure({ verb, object, still }: Failure): string {
  const what = object?.trim() ? ` ${object}` : ''
  const reassurance = still?.trim() ? `${SEPARATOR}${still}` : ''
  return asLine(`Couldn’t ${verb}${what}${reassurance}`)
}
