import { onlineManager, QueryClient } from '@tanstack/react-query'
import { ApiError } from '../api/ApiError'

/**
 * Without a network, requests fail immediately, so that screens can show the problem. By default, the cache would wait
 * silently.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 15_000,
      networkMode: 'always',
      refetchOnReconnect: true,
      // After a timeout, people have already waited for 20 seconds. Two more tries would keep them waiting for a minute.
      retry: (failures, error) =>
        failures < 2 && onlineManager.isOnline() && !(error instanceof ApiError && error.timedOut),
    },
    mutations: { networkMode: 'always' },
  },
})
