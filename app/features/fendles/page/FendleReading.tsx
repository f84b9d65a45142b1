import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'

/** Stands in the place of the rows while they take long to read. */
export function FendleReading() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={8} />
}
