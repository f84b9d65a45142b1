import { onlineManager, QueryClient } from '@tanstack/react-query'

/**
 * The app's one cache of answers, for screens and for code outside them.
 *
 * Without a network, a question that needs one fails at once, and its screen says so: by itself the
 * cache would wait for the network in silence. Once there is one, what failed is asked again.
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
