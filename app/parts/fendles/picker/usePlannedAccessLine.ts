import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { type PlannedFiling, readFiling } from '@fendles/client/reads/sharing/libraryChanges'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { plannedAccessWording } from '@fendles/core/sharing/accessWording'
import { useEffect, useEffectEvent, useState } from 'react'

/** Says who would gain or lose access to notes through this filing. Null if nobody would, undefined while checking. */
export function usePlannedAccessLine(planned: PlannedFiling | null): string | null | undefined {
  const readAhead = useReadPlannedAccess()
  const key = JSON.stringify(planned)
  const [latest, setLatest] = useState<{ key: string; line: string | null } | null>(null)
  const read = useEffectEvent(() => (planned ? readAhead(planned) : Promise.resolve(null)))
  useEffect(() => {
    let isCurrent = true
    void read().then((line) => isCurrent && setLatest({ key, line }))
    return () => {
      isCurrent = false
    }
  }, [key])
  return latest?.key === key ? latest.line : undefined
}

export function useReadPlannedAccess() {
  const { db, userId } = useClient()
  return async (planned: PlannedFiling): Promise<string | null> => {
    if (userId === null) return null
    try {
      const change = await readFiling(db, planned)
      const access = await readAccessChange(db, { me: userId, change })
      return plannedAccessWording(access, planned.noteIds.length)
    } catch (error) {
      appLog.error('filing.sight_ahead', { cause: String(error) })
      return COULD_NOT_CHECK
    }
  }
}

const COULD_NOT_CHECK = 'Couldn’t check who else will see this.'
