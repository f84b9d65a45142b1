import { fendleNameList } from '../fendles/fendleNameList'
import { asLine } from './typography'

/** "Filed to Work, Home and 2 more" */
export function filedLine(names: readonly string[]): string {
  const fendles = names.filter((name) => name.trim() !== '')
  return asLine(fendles.length > 0 ? `Filed to ${fendleNameList(fendles)}` : 'Filed')
}
