import { grid } from '@fendles/design/grid'
import { CARET_SLOT } from '@fendles/design/pickers/TreeLead'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'

export function ManagerSkeleton() {
  return (
    <SkeletonRows
      breath={useSkeletonBreath()}
      geometry={GEOMETRY}
      titleWidths={['54%', '38%', '66%', '45%', '59%', '33%', '50%']}
      accessibilityLabel="Loading your fendles"
    />
  )
}

const GEOMETRY = {
  height: 46,
  gap: 10,
  paddingHorizontal: grid.margin + CARET_SLOT,
  leadSize: 8,
  titleFontSize: 15,
}
