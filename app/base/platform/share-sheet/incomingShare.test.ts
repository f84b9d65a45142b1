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

const text = (value: string): SharePayload => ({ shareType: 'text', value, mimeType: 'text/plain' })

test('doesn’t return a removed share again, and throws if the next share is empty', async () => {
  phone.payloads = [text('Water the tulips')]
  expect(await incomingShares.read('1')).toMatchObject({ text: 'Water the tulips' })
  await incomingShares.remove('1')
  expect(await incomingShares.read('1')).toBeNull()
  await expect(incomingShares.read('2')).rejects.toThrow('empty')
})

test('removing a share keeps one that has arrived since', async () => {
  phone.payloads = [text('Water the tulips')]
  await incomingShares.read('3')
  phone.payloads = [text('Buy seeds')]
  await incomingShares.remove('3')
  expect(await incomingShares.read('4')).toMatchObject({ text: 'Buy seeds' })
})
