import { onlineManager, QueryClient } from '@tanstack/react-query'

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
      retry: (failures) => failures < 2 && onlineManager.isOnline(),
    },
    mutations: { networkMode: 'always' },
  },
})
