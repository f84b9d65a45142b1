import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { TAB_QUERY_KEEP, useTabSubscribed } from '../frame/tabs/tabQueries'
import { readFact, writeFact } from './libraryFacts'

export const libraryFactQuery = (name: string) =>
  queryOptions({
    queryKey: ['library-facts', name],
    queryFn: () => readFact(name),
    gcTime: TAB_QUERY_KEEP,
  })

/** `value` only changes after the new text has been stored. */
export function useLibraryFact(name: string) {
  const query = libraryFactQuery(name)
  const { data: value = null, isPending } = useQuery({ ...query, subscribed: useTabSubscribed() })
  const { mutate: setValue } = useMutation({
    mutationFn: (text: string) => writeFact(name, text),
    onSuccess: (_done, text, _before, { client }) => client.setQueryData(query.queryKey, text),
  })
  return { value, isLoading: isPending, setValue }
}
