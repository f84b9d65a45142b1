import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, size, space } from '@fendles/design/tokens'

const rows = {
  height: layout.rowMin,
  gap: space.s3,
  paddingHorizontal: layout.cardPadding,
  leadSize: size.check,
  titleFontSize: 15,
}

export function TasksPlaceholder({ label = 'Loading your tasks' }: { label?: string }) {
  return (
    <PlaceholderOrTrouble>
      <SkeletonRows
        breath={useSkeletonBreath()}
        rows={8}
        geometry={rows}
        titleWidths={['62%', '44%', '73%', '38%', '56%']}
        accessibilityLabel={label}
      />
    </PlaceholderOrTrouble>
  )
}
