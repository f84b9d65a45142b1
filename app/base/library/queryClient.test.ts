import { onlineManager, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { queryClient } from './queryClient'

test('fails immediately without a network, and repeats the request when it returns', async () => {
  queryClient.mount()
  onlineManager.setOnline(false)
  const ask = vi.fn(() =>
    onlineManager.isOnline() ? Promise.resolve('Words') : Promise.reject(new Error('No network.')),
  )
  const asked = new QueryObserver(queryClient, { queryKey: ['passage'], queryFn: ask })
  const leave = asked.subscribe(() => {})
  await expect.poll(() => asked.getCurrentResult().isError).toBe(true)
  expect(ask).toHaveBeenCalledTimes(1)
  onlineManager.setOnline(true)
  await expect.poll(() => asked.getCurrentResult().data).toBe('Words')
  leave()
  queryClient.unmount()
})
