import { type ReadResult, useFreshRead, useRead } from '@fendles/app/base/library/useRead'
import { decodeRow } from '@fendles/client/reads/decodeRow'
import { smartFendlesRead } from '@fendles/client/reads/smartFendles'
import {
  type SmartFendleFilters,
  smartFendleFiltersSchema,
} from '@fendles/core/fendles/smartFendle'
import { smart_fendles } from '@fendles/core/schema/fendleTables'

export type SmartFendle = {
  id: string
  name: string
  /** Null for filters of a newer build: this one can't tell what they find, and leaves them alone. */
  filters: SmartFendleFilters | null
}

export function useSmartFendles(): ReadResult<SmartFendle[]> {
  return useRead(smartFendlesRead(), (rows) =>
    rows.map((row) => {
      const { id, name, filters } = decodeRow(smart_fendles, row)
      return { id, name, filters: smartFendleFiltersSchema.safeParse(filters).data ?? null }
    }),
  )
}

/** Not so while one that was just made is still missing in what was read before. */
export function useIsSmartFendleGone(smartFendleId: string): boolean {
  return useFreshRead(smartFendlesRead())?.every(({ id }) => id !== smartFendleId) ?? false
}
