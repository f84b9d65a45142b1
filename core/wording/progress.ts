import { asLine } from './typography'

type Progress = {
  verb: string
  count?: { done: number; total: number }
  object?: string
}

/** "Building 3 of 12 fendles" */
export function progress({ verb, count, object }: Progress): string {
  const howFar = count ? ` ${count.done} of ${count.total}` : ''
  const what = object?.trim() ? ` ${object}` : ''
  return asLine(`${verb}${howFar}${what}`)
}
