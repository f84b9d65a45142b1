import { numberWording } from '@fendles/core/wording/count'
import type { ChosenFendles } from './useFendleChoice'

export function filedWording(changed: number, { added, removed }: ChosenFendles): string {
  const [fendle, another] = [...added, ...removed]
  const rows = numberWording(changed)
  if (!fendle || another) return `Changed the fendles of ${rows}`
  return added.length > 0
    ? `Filed ${rows} to ${fendle.name}`
    : `Removed ${rows} from ${fendle.name}`
}
