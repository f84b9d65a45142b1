import type { ListFilters } from '@fendles/app/parts/lists/listTable'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useState } from 'react'

/**
 * The place that the person has searched for or opened. It is shown even if it doesn't match the filters, until the
 * filters change.
 */
export function useSearchedPlace(initialId: ThingId | null, filters: ListFilters) {
  const filterKey = JSON.stringify(filters)
  const [current, setCurrent] = useState({ id: initialId, filterKey })
  return {
    id: current.filterKey === filterKey ? current.id : null,
    setId: (id: ThingId) => setCurrent({ id, filterKey }),
  }
}
