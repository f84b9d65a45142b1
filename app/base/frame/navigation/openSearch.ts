import type { FendleId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

type Scope = { fendleId?: FendleId | null; onlyTasks?: boolean }

/** Opens the search, limited to the place the person comes from. */
export function openSearch({ fendleId, onlyTasks }: Scope = {}): void {
  const params = {
    ...(fendleId && { fendle: fendleId }),
    ...(onlyTasks && { kind: 'tasks' }),
  }
  openPage({ pathname: '/search', params })
}
