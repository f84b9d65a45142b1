import { fendleNameList } from '../fendles/fendleNameList'
import { asLine } from './typography'

/** "Filed to Work, Home and 2 more" */
export function filedLine({ did, to = [] }: { did: string; to?: readonly string[] }): string {
  const fendles = to.filter((name) => name.trim() !== '')
  return asLine(fendles.length > 0 ? `${did} to ${fendleNameList(fendles)}` : did)
}
