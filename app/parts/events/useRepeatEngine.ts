import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import { queryOptions, useQuery } from '@tanstack/react-query'

export const repeatEngineQuery = queryOptions({
  queryKey: ['repeat-engine'],
  queryFn: loadEngine,
  staleTime: Number.POSITIVE_INFINITY,
  gcTime: Number.POSITIVE_INFINITY,
})

export function useRepeatEngine(isNeeded: boolean) {
  const { data, isError, refetch } = useQuery({ ...repeatEngineQuery, enabled: isNeeded })
  return {
    engine: data ?? null,
    isFetched: !isNeeded || data !== undefined,
    isError,
    refetch: () => {
      if (isError) void refetch()
    },
  }
}

/** All screens share one cache of computed occurrences. */
async function loadEngine() {
  const engine = await loadRepeatEngine()
  return { ...engine, cache: engine.createOccurrenceCache() }
}
