import { StillToCome } from '@fendles/app/base/library/StillToCome'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'

/** Placeholder for the rows if reading them takes long. */
export function FendleReading() {
  return (
    <StillToCome>
      <SkeletonRows breath={useSkeletonBreath()} rows={8} />
    </StillToCome>
  )
}
