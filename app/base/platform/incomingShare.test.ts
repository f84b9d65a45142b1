import type { SharePayload } from 'expo-sharing'
import { expect, test, vi } from 'vitest'
import { incomingShares } from './incomingShare'

const phone = vi.hoisted(() => ({ payloads: [] as SharePayload[] }))
vi.mock('expo-sharing', () => ({
  getSharedPayloads: () => phone.payloads,
  clearSharedPayloads: () => {
    phone.payloads = []
  },
}))
vi.mock('expo-file-system', () => ({ Paths: { appleSharedContainers: {} } }))

test('reads a share once, and fails if it is empty', async () => {
  phone.payloads = [{ shareType: 'text', value: 'Water the tulips', mimeType: 'text/plain' }]
  expect(await incomingShares.read('1')).toMatchObject({ text: 'Water the tulips' })
  await incomingShares.remove('1')
  expect(await incomingShares.read('1')).toBeNull()
  await expect(incomingShares.read('2')).rejects.toThrow('empty')
})
