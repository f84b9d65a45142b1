import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { SessionToken } from '@fendles/core/wire/signIn'
import type { Database } from '../storage/database'
import { hashSecret, newSecret } from './secrets'
import type { Tokens } from './tokens'

const TOKEN_LIFE_SECONDS = 600

export type SignedIn = { userId: AccountId; sessionId: string }

export type Sessions = ReturnType<typeof createSessions>

/** A signed-in device keeps a long-lived secret and exchanges it for short-lived tokens. */
export function createSessions(db: Database, tokens: Tokens) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS sessions (
    secret_hash TEXT PRIMARY KEY, user_id TEXT NOT NULL, created_at TEXT NOT NULL
  ) STRICT`)
  // Lets the server tell devices that they were signed out because the account was deleted.
  db.exec(Sql`CREATE TABLE IF NOT EXISTS sessions_of_deleted_accounts (
    secret_hash TEXT PRIMARY KEY
  ) STRICT`)
  const addSession = db.prepare(Sql`INSERT INTO sessions VALUES (?, ?, ?)`)
  const findSession = db.prepare(Sql`SELECT user_id AS userId FROM sessions WHERE secret_hash = ?`)
  const endSession = db.prepare(Sql`DELETE FROM sessions WHERE secret_hash = ?`)
  const endAll = db.prepare(Sql`DELETE FROM sessions WHERE user_id = ?`)
  const addDeleted = db.prepare(Sql`INSERT INTO sessions_of_deleted_accounts
    SELECT secret_hash FROM sessions WHERE user_id = ?`)
  const findDeleted = db.prepare(
    Sql`SELECT 1 FROM sessions_of_deleted_accounts WHERE secret_hash = ?`,
  )
  const forgetDeleted = db.prepare(
    Sql`DELETE FROM sessions_of_deleted_accounts WHERE secret_hash = ?`,
  )

  return {
    start(userId: AccountId): string {
      const secret = newSecret()
      addSession.run(hashSecret(secret), userId, new Date().toISOString())
      return secret
    },
    /** Null if there is no such session. */
    async token(secret: string): Promise<SessionToken | null> {
      const id = hashSecret(secret)
      const session = findSession.get(id) as { userId: AccountId } | undefined
      if (!session) return null
      const claims = { sub: session.userId, sid: id }
      const token = await tokens.sign('session', claims, TOKEN_LIFE_SECONDS)
      return { token, expiresAt: new Date(Date.now() + TOKEN_LIFE_SECONDS * 1000).toISOString() }
    },
    async signedIn(token: string): Promise<SignedIn | null> {
      const claims = await tokens.read('session', token)
      const sessionId = String(claims?.sid)
      const session = findSession.get(sessionId) as { userId: AccountId } | undefined
      return session ? { userId: session.userId, sessionId } : null
    },
    isOpen: (sessionId: string): boolean => findSession.get(sessionId) !== undefined,
    /**
     * Devices of deleted accounts may still listen, so that they learn that nothing is left. A session that the server
     * has never seen, for example after an older backup was restored, may not: its device would delete its library.
     */
    mayListen: (sessionId: string): boolean =>
      (findSession.get(sessionId) ?? findDeleted.get(sessionId)) !== undefined,
    end(secret: string): void {
      endSession.run(hashSecret(secret))
      forgetDeleted.run(hashSecret(secret))
    },
    endAllOf(userId: AccountId): void {
      endAll.run(userId)
    },
    endWithAccount(userId: AccountId): void {
      addDeleted.run(userId)
      endAll.run(userId)
    },
    isOfDeletedAccount: (secret: string): boolean =>
      findDeleted.get(hashSecret(secret)) !== undefined,
  }
}
