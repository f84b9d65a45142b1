import { useClient } from '@fendles/app/base/library/useClient'
import { findNotesToLink } from '@fendles/client/reads/notes/notesToLink'
import { keepPreviousData, useQuery } from '@tanstack/react-query'

export function useNotesToLink(terms: string, { isOff = false } = {}) {
  const { db } = useClient()
  const query = terms.trim()
  return useQuery({
    queryKey: ['notesToLink', query],
    queryFn: () => findNotesToLink(db, query),
    enabled: !isOff,
    placeholderData: keepPreviousData,
    // Not cached, because any saved note can change the results.
    gcTime: 0,
  })
}
