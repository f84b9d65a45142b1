import type { DatabaseSync } from 'node:sqlite'
import { hashSecret, newSecret } from './secrets'
import type { Tokens } from './tokens'

const TOKEN_LIFE_SECONDS = 600
const TICKET_LIFE_MS = 10 * 60_000

export type SignedIn = { userId: string; sessionId: string }

export type Sessions = ReturnType<typeof createSessions>

/** A device that signed in keeps one secret and trades it for short-lived tokens. */
export function createSessions(db: DatabaseSync, tokens: Tokens) {
  db.exec(`
    CREATE TABLE IF NOT EXISTS sessions (
      secret_hash TEXT PRIMARY KEY, user_id TEXT NOT NULL, created_at TEXT NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS tickets (
      secret_hash TEXT PRIMARY KEY, user_id TEXT NOT NULL, expires_at INTEGER NOT NULL
    ) STRICT`)
  const addSession = db.prepare('INSERT INTO sessions VALUES (?, ?, ?)')
  const findSession = db.prepare('SELECT user_id AS userId FROM sessions WHERE secret_hash = ?')
  const endSession = db.prepare('DELETE FROM sessions WHERE secret_hash = ?')
  const endAll = db.prepare('DELETE FROM sessions WHERE user_id = ?')
  const addTicket = db.prepare('INSERT INTO tickets VALUES (?, ?, ?)')
  const sweepTickets = db.prepare('DELETE FROM tickets WHERE expires_at < ?')
  const takeTicket = db.prepare(
    'DELETE FROM tickets WHERE secret_hash = ? RETURNING user_id AS userId, expires_at AS expiresAt',
  )

  return {
    start(userId: string): string {
      const secret = newSecret()
      addSession.run(hashSecret(secret), userId, new Date().toISOString())
      return secret
    },
    /** A fresh token for the API, or null when the session has ended. */
    async token(secret: string): Promise<{ token: string; expiresAt: string } | null> {
      const id = hashSecret(secret)
      const session = findSession.get(id) as { userId: string } | undefined
      if (!session) return null
      const claims = { sub: session.userId, sid: id }
      const token = await tokens.sign('session', claims, TOKEN_LIFE_SECONDS)
      return { token, expiresAt: new Date(Date.now() + TOKEN_LIFE_SECONDS * 1000).toISOString() }
    },
    /** Who a token speaks for, or null when it is no good or its session has ended. */
    async signedIn(token: string): Promise<SignedIn | null> {
      const claims = await tokens.read('session', token)
      const sessionId = String(claims?.sid)
      const session = findSession.get(sessionId) as { userId: string } | undefined
      return session ? { userId: session.userId, sessionId } : null
    },
    isOpen: (sessionId: string): boolean => findSession.get(sessionId) !== undefined,
    end(secret: string): void {
      endSession.run(hashSecret(secret))
    },
    endAllOf(userId: string): void {
      endAll.run(userId)
    },
    /** A secret that signs a person in once. */
    ticket(userId: string): string {
      sweepTickets.run(Date.now())
      const secret = newSecret()
      addTicket.run(hashSecret(secret), userId, Date.now() + TICKET_LIFE_MS)
      return secret
    },
    useTicket(secret: string): string | null {
      const ticket = takeTicket.get(hashSecret(secret)) as
        | { userId: string; expiresAt: number }
        | undefined
      return ticket && ticket.expiresAt > Date.now() ? ticket.userId : null
    },
  }
}
