import {
  changeRecentSearches,
  type RecentSearchChange,
} from '@fendles/client/search/recentSearches'
import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'

export function useChangeRecentSearches() {
  const client = useClient()
  return (change: RecentSearchChange): void => {
    const changing = changeRecentSearches(client, change)
    void succeedsOrShowsError(changing, failure({ verb: 'update', object: 'recent searches' }))
  }
}
