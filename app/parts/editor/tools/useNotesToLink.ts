import { useClient } from '@fendles/app/base/library/useClient'
import { findNotesToLink } from '@fendles/client/reads/notesToLink'
import { keepPreviousData, useQuery } from '@tanstack/react-query'

/** The notes that hold these words, for a person who looks for one of them. */
export function useNotesToLink(words: string, { isOff = false } = {}) {
  const { db } = useClient()
  const query = words.trim()
  return useQuery({
    queryKey: ['notesToLink', query],
    queryFn: () => findNotesToLink(db, query),
    enabled: !isOff,
    placeholderData: keepPreviousData,
    // The notes change with every save.
    gcTime: 0,
  })
}
