import { StillToCome } from '@fendles/app/base/library/StillToCome'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'

/** Stands in the place of the rows while they take long to read. */
export function FendleReading() {
  return (
    <StillToCome>
      <SkeletonRows breath={useSkeletonBreath()} rows={8} />
    </StillToCome>
  )
}
