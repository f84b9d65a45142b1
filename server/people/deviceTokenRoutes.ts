import { newId } from '@fendles/core/ids/recordId'
import {
  createDeviceTokenRequestSchema,
  DEVICE_TOKEN_PLAINTEXT_PREFIX,
  type DeviceToken,
} from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { readBody } from '../readBody'
import { hashSecret, newSecret } from './secrets'
import type { SignedInEnv } from './signedIn'

const LIFE_MS = 90 * 24 * 3600_000

/** Tokens with which the share sheet saves while the app is closed. */
export function deviceTokenRoutes({ db }: ServerContext) {
  db.exec(`CREATE TABLE IF NOT EXISTS device_tokens (
    id TEXT PRIMARY KEY, user_id TEXT NOT NULL, secret_hash TEXT NOT NULL UNIQUE,
    label TEXT, platform TEXT NOT NULL, created_at TEXT NOT NULL, last_used_at TEXT,
    revoked_at TEXT, expires_at TEXT NOT NULL
  ) STRICT`)
  const columns = `id, label, platform, created_at AS createdAt, last_used_at AS lastUsedAt,
    revoked_at AS revokedAt, expires_at AS expiresAt`
  const list = db.prepare(`SELECT ${columns} FROM device_tokens WHERE user_id = ?`)
  const add = db.prepare(`INSERT INTO device_tokens
    (id, user_id, secret_hash, label, platform, created_at, expires_at)
    VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING ${columns}`)
  const revoke = db.prepare(`UPDATE device_tokens SET revoked_at = ?
    WHERE user_id = ? AND coalesce(?, id) = id AND revoked_at IS NULL`)

  const routes = new Hono<SignedInEnv>()

  routes.post(paths.me.deviceTokens, async (c) => {
    const { platform, label = null } = await readBody(c, createDeviceTokenRequestSchema)
    const token = DEVICE_TOKEN_PLAINTEXT_PREFIX + newSecret()
    const now = Date.now()
    const times = [now, now + LIFE_MS].map((time) => new Date(time).toISOString())
    const hash = hashSecret(token)
    const row = add.get(newId(), c.get('userId'), hash, label, platform, ...times)
    return c.json({ token, deviceToken: row as DeviceToken })
  })

  routes.get(paths.me.deviceTokens, (c) =>
    c.json({ deviceTokens: list.all(c.get('userId')) as DeviceToken[] }),
  )

  const revokeTokens = (userId: string, id: string | null) => ({
    revoked: Number(revoke.run(new Date().toISOString(), userId, id).changes),
  })
  routes.delete(paths.me.deviceTokens, (c) => c.json(revokeTokens(c.get('userId'), null)))
  routes.delete(paths.me.deviceToken(':id'), (c) =>
    c.json(revokeTokens(c.get('userId'), c.req.param('id') ?? '')),
  )
  return routes
}
