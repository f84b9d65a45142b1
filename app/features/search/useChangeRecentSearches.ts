import {
  changeRecentSearches,
  type RecentSearchChange,
} from '@fendles/client/search/recentSearches'
import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { PhoneClientNotOpenError } from '../../base/library/phoneClient'
import { useClient } from '../../base/library/useClient'

export function useChangeRecentSearches() {
  const { db, userId } = useClient()

  async function write(change: RecentSearchChange): Promise<void> {
    if (userId === null) throw new PhoneClientNotOpenError()
    await changeRecentSearches(db, userId, change)
  }
  return (change: RecentSearchChange): void => {
    void succeedsOrShowsError(write(change), failure({ verb: 'update', object: 'recent searches' }))
  }
}
