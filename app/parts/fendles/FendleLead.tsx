import type { FendleId } from '@fendles/core/ids/recordId'
import { TreeLead } from '@fendles/design/pickers/TreeLead'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useEveryFendle } from '../sharing/everyFendle'
import { fendlePigment } from './fendlePigment'

type Props = { fendleId: FendleId; depth: number }

/** The coloured square before a fendle's name in the tree. */
export function FendleLead({ fendleId, depth }: Props) {
  const theme = useTheme()
  const pigment = fendlePigment(useEveryFendle().data, fendleId)
  const colour = pigment && (depth === 0 ? fendleMark(theme, pigment.fill) : pigment.subFendleTint)
  return <TreeLead depth={depth} square={{ backgroundColor: colour ?? theme.color.wellDeep }} />
}
