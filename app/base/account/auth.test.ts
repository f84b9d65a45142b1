import { idFrom, type PersonId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { expect, test, vi } from 'vitest'
import { auth, signOut } from './auth'
import { deviceToken } from './deviceToken'

const phone = vi.hoisted(() => ({
  keys: new Map<string, string>(),
  account: null as string | null,
  requests: [] as string[],
  isOnline: true,
}))
vi.mock('react-native', () => ({ AppState: { addEventListener: () => {} } }))
vi.mock('../frame/appLog')
vi.mock('../reports/crashReports', () => ({ crashReports: { capture: () => {} } }))
vi.mock('../platform/device-storage/secureStore', () => ({
  secureStore: {
    read: async (key: string) => phone.keys.get(key) ?? null,
    write: async (key: string, text: string) => void phone.keys.set(key, text),
    remove: async (key: string) => void phone.keys.delete(key),
  },
}))
vi.mock('../platform/share-sheet/shareSheet', () => ({
  shareSheet: {
    account: {
      read: async () => phone.account,
      write: async (text: string) => {
        phone.account = text
      },
      remove: async () => {
        phone.account = null
      },
    },
  },
}))
vi.mock('../api/request', () => ({
  async request(path: string, _schema: unknown, { method }: { method: string }) {
    phone.requests.push(
      `${method} ${path}${phone.account ? ' before the share sheet was cleared' : ''}`,
    )
    if (!phone.isOnline) throw new Error('No network.')
    return { token: 'secret', deviceToken: { id: 't1', expiresAt: '2999-01-01T10:00:00Z' } }
  },
}))

test('removes the account from the share sheet before signing out, and can restore it if signing out fails', async () => {
  const person = { id: idFrom<PersonId>('ana'), emailAddress: 'ana@example.test', fullName: null }
  await auth.signIn({ status: 'complete', session: 's1', person, knownDevice: 'd1' })
  await deviceToken?.keepFor(idFrom('ana'))
  phone.requests = []
  phone.isOnline = false
  await expect(signOut()).rejects.toThrow('No network.')
  expect([auth.getPerson()?.id, phone.account]).toEqual(['ana', null])

  phone.isOnline = true
  await deviceToken?.keepFor(idFrom('ana'))
  expect(phone.account).toContain('"ana"')
  phone.requests = []
  await signOut()
  expect(phone.requests).toEqual([
    `DELETE ${paths.me.deviceToken('t1')}`,
    `POST ${paths.auth.signOut}`,
  ])
})
