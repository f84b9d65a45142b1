import type { ListFilters } from '@fendles/app/parts/lists/listTable'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useState } from 'react'

/** The place that somebody came for. It shows whatever the map is narrowed to, until that changes. */
export function useSought(first: ThingId | null, filters: ListFilters) {
  const narrowing = JSON.stringify(filters)
  const [sought, setSought] = useState({ id: first, narrowing })
  return {
    id: sought.narrowing === narrowing ? sought.id : null,
    setId: (id: ThingId) => setSought({ id, narrowing }),
  }
}
