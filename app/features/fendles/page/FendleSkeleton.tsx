import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'

export function FendleSkeleton() {
  return (
    <PlaceholderOrTrouble>
      <SkeletonRows breath={useSkeletonBreath()} rows={8} />
    </PlaceholderOrTrouble>
  )
}
