import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { StillToCome } from '../../../base/library/StillToCome'

/** Stands in the place of the rows while they take long to read. */
export function FendleReading() {
  return (
    <StillToCome>
      <SkeletonRows breath={useSkeletonBreath()} rows={8} />
    </StillToCome>
  )
}
