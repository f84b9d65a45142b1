import { count as countWords } from './count'
import { asLine, SEPARATOR } from './typography'

type Receipt = {
  did: string
  count?: { n: number; noun: string }
  to?: string
  detail?: string
}

/** "Moved 3 tasks to today" */
export function receipt({ did, count, to, detail }: Receipt): string {
  const howMany = count ? ` ${countWords(count.n, count.noun)}` : ''
  const where = to?.trim() ? ` to ${to}` : ''
  const rest = detail?.trim() ? `${SEPARATOR}${detail}` : ''
  return asLine(`${did}${howMany}${where}${rest}`)
}
