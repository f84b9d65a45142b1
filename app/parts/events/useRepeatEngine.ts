import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import { queryOptions, useQuery } from '@tanstack/react-query'

export const repeatEngineQuery = queryOptions({
  queryKey: ['repeat-engine'],
  queryFn: loadEngine,
  staleTime: Number.POSITIVE_INFINITY,
  gcTime: Number.POSITIVE_INFINITY,
})

/** What works out the dates of series, loaded once somebody needs it. */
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

/** With one memory of dates for all screens, so that none counts them again. */
async function loadEngine() {
  const engine = await loadRepeatEngine()
  return { ...engine, cache: engine.createEventDatesCache() }
}
