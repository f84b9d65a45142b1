import { type ReadResult, useFreshRead, useRead } from '@fendles/app/base/library/useRead'
import { decodeRow } from '@fendles/client/reads/decodeRow'
import { smartFendleIdRead, smartFendlesRead } from '@fendles/client/reads/fendles/smartFendles'
import {
  type SmartFendleFilters,
  smartFendleFiltersSchema,
} from '@fendles/core/fendles/smartFendle'
import { smart_fendles } from '@fendles/core/schema/fendleTables'

export type SmartFendle = {
  id: string
  name: string
  /** Null if a newer version of the app has written filters that this version can't read. */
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

/** Doesn't use the cached list, because that lacks a smart fendle that was just created. */
export function useIsSmartFendleGone(smartFendleId: string): boolean {
  return useFreshRead(smartFendleIdRead(smartFendleId))?.length === 0
}
