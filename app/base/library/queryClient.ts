import { QueryClient } from '@tanstack/react-query'

/** The app's one cache of answers, for screens and for code outside them. */
export const queryClient = new QueryClient({
  defaultOptions: { queries: { staleTime: 15_000 } },
})
