import { type AccountId, idFrom, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { DEVICE_TOKEN_PLAINTEXT_PREFIX, type DeviceToken } from '@fendles/core/wire/deviceTokens'
import type { Database } from '../storage/database'
import { hashSecret, newSecret } from './secrets'

const LIFE_MS = 90 * 24 * 3600_000

export type DeviceTokens = ReturnType<typeof createDeviceTokens>

/** Tokens that let the share sheet save notes while the app is closed. */
export function createDeviceTokens(db: Database) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS device_tokens (
    id TEXT PRIMARY KEY, user_id TEXT NOT NULL, secret_hash TEXT NOT NULL UNIQUE,
    label TEXT, platform TEXT NOT NULL, created_at TEXT NOT NULL, last_used_at TEXT,
    revoked_at TEXT, expires_at TEXT NOT NULL
  ) STRICT`)
  const columns = Sql`id, label, platform, created_at AS createdAt, last_used_at AS lastUsedAt,
    revoked_at AS revokedAt, expires_at AS expiresAt`
  const list = db.prepare(Sql`SELECT ${columns} FROM device_tokens WHERE user_id = ?`)
  const add = db.prepare(Sql`INSERT INTO device_tokens
    (id, user_id, secret_hash, label, platform, created_at, expires_at)
    VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING ${columns}`)
  const revoke = db.prepare(Sql`UPDATE device_tokens SET revoked_at = ?
    WHERE user_id = ? AND coalesce(?, id) = id AND revoked_at IS NULL`)
  const use = db.prepare(Sql`UPDATE device_tokens SET last_used_at = ?1
    WHERE secret_hash = ?2 AND revoked_at IS NULL AND expires_at > ?1 RETURNING user_id AS userId`)

  return {
    make(userId: AccountId, platform: string, label: string | null) {
      const token = DEVICE_TOKEN_PLAINTEXT_PREFIX + newSecret()
      const now = Date.now()
      const times = [now, now + LIFE_MS].map((time) => new Date(time).toISOString())
      const row = add.get(newId(), userId, hashSecret(token), label, platform, ...times)
      return { token, deviceToken: row as DeviceToken }
    },
    /** Null if the token is unknown, has expired or was revoked. */
    ownerOf(token: string): AccountId | null {
      const row = use.get(new Date().toISOString(), hashSecret(token))
      return row ? idFrom<AccountId>(String(row.userId)) : null
    },
    ofPerson: (userId: AccountId) => list.all(userId) as DeviceToken[],
    /** Revokes one token, or all tokens of the person. Returns how many were revoked. */
    revoke: (userId: AccountId, id: string | null = null): number =>
      Number(revoke.run(new Date().toISOString(), userId, id).changes),
  }
}
