import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { sessionClient } from './sessionClient'

let server: TestServer
beforeEach(async () => {
  server = await startTestServer()
})
afterEach(() => server.stop())

function register(session: string, device: string) {
  const expoPushToken = `ExponentPushToken[${device}]`
  const body = { channel: 'expo', installId: device, label: 'iPhone', expoPushToken }
  return sessionClient(server, session).ask(paths.me.notificationTargets, { method: 'PUT', body })
}

test('sends a phone only the current person’s notifications, and none after signing out', async () => {
  const { sessions, db } = server.context
  const [anna, eva] = [await server.person('anna'), await server.person('eva')]
  const [phone, tablet] = [sessions.start(anna.userId), sessions.start(anna.userId)]
  const find = db.prepare(Sql`SELECT push_token FROM notification_targets
    JOIN sessions ON secret_hash = session_id WHERE user_id = ?`)
  const devicesOf = ({ userId }: { userId: AccountId }) =>
    find.all(userId).map(({ push_token }) => String(push_token).slice(18, -1))

  expect((await register(phone, 'phone')).status).toBe(200)
  await register(phone, 'phone')
  await register(tablet, 'tablet')
  expect(devicesOf(anna).toSorted()).toEqual(['phone', 'tablet'])

  // Anna signed out while the phone was offline, so the server still has her session.
  await register(sessions.start(eva.userId), 'phone')
  expect([devicesOf(anna), devicesOf(eva)]).toEqual([['tablet'], ['phone']])

  sessions.end(tablet)
  sessions.endAllOf(eva.userId)
  expect([devicesOf(anna), devicesOf(eva)]).toEqual([[], []])
  expect((await register(tablet, 'tablet')).status).toBe(401)
})

test('only accepts real push tokens', async () => {
  const { ask } = await server.person('anna')
  const body = { channel: 'expo', installId: 'a', label: 'iPhone', expoPushToken: 'http://x' }
  const answer = await ask(paths.me.notificationTargets, { method: 'PUT', body })
  expect(answer.status).toBe(400)
})
