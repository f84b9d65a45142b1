import { openPageOnce } from '@fendles/app/base/frame/navigation/openPage'
import { openTestClient } from '@fendles/client/library/testClient'
import { expect, test, vi } from 'vitest'
import { openWaitingShare, removeWaitingShares } from './openWaitingShare'

const phone = vi.hoisted(() => ({ shares: ['1', '2'], isSessionEnding: false }))
vi.mock('@fendles/app/base/platform/share-sheet/incomingShare', () => ({
  incomingShares: {
    waiting: async () => [...phone.shares],
    remove: async (id: string) => {
      phone.shares = phone.shares.filter((share) => share !== id)
    },
  },
}))
vi.mock('@fendles/app/base/account/endSession', () => ({
  isSessionEnding: () => phone.isSessionEnding,
}))
vi.mock('@fendles/app/base/frame/navigation/openPage', () => ({ openPageOnce: vi.fn() }))
vi.mock('@fendles/app/base/frame/appLog')

test('a share that wasn’t read before the app closed opens later, but not for the next person', async () => {
  await removeWaitingShares('kept') // The library is only opened again.
  const client = await openTestClient()
  openWaitingShare(client)
  const page = { pathname: '/share', params: { id: '2' } }
  await expect.poll(() => vi.mocked(openPageOnce).mock.calls).toEqual([[page]])

  phone.isSessionEnding = true
  await removeWaitingShares('kept')
  expect(phone.shares).toEqual([])
  await client.close()
})
