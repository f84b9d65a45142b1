import { onlineManager, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { ApiError } from '../api/ApiError'
import { queryClient } from './queryClient'

test('fails immediately while offline, and repeats the request once the phone is online', async () => {
  queryClient.mount()
  onlineManager.setOnline(false)
  const ask = vi.fn(() =>
    onlineManager.isOnline() ? Promise.resolve('Words') : Promise.reject(new Error('No network.')),
  )
  const observer = new QueryObserver(queryClient, { queryKey: ['passage'], queryFn: ask })
  const unsubscribe = observer.subscribe(() => {})
  await expect.poll(() => observer.getCurrentResult().isError).toBe(true)
  expect(ask).toHaveBeenCalledTimes(1)
  onlineManager.setOnline(true)
  await expect.poll(() => observer.getCurrentResult().data).toBe('Words')
  unsubscribe()
  queryClient.unmount()
})

test('doesn’t make people wait for another try when the server hasn’t answered in time', async () => {
  const late = new ApiError('No answer', 'network', null, undefined, { timedOut: true })
  const ask = vi.fn(() => Promise.reject(late))
  await expect(
    new QueryObserver(queryClient, { queryKey: ['late'], queryFn: ask }).refetch({
      throwOnError: true,
    }),
  ).rejects.toBe(late)
  expect(ask).toHaveBeenCalledTimes(1)
})
