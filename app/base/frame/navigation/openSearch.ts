import type { FendleId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

type Scope = { text?: string; fendleId?: FendleId | null; onlyTasks?: boolean }

export function openSearch({ text, fendleId, onlyTasks }: Scope = {}): void {
  const params = {
    ...(text && { q: text }),
    ...(fendleId && { fendle: fendleId }),
    ...(onlyTasks && { kind: 'tasks' }),
  }
  openPage({ pathname: '/search', params })
}
