import { createHash, randomInt, randomUUID, timingSafeEqual } from 'node:crypto'
import { DAY_MS } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import type { Database } from '../storage/database'

/** How long a code can be requested. */
const ATTEMPT_LIFE_MS = 10 * 60_000
/**
 * Codes are printed in the server's output. Whoever runs the server may only read them hours later, and then has to send
 * them to the person.
 */
const CODE_LIFE_MS = DAY_MS
/**
 * New codes are limited for each network, but attackers can use thousands of networks. They would guess a code of six
 * digits within hours.
 */
const CODE_DIGITS = 12
const MAX_TRIES_PER_CODE = 5

/** A sign-up, sign-in or password reset that waits for its code. */
export type Attempt = {
  id: string
  kind: 'sign_up' | 'sign_in' | 'reset'
  email: string
  /** The password chosen at sign-up or used to sign in, kept until the code is entered. */
  passwordHash: string | null
}

export type Attempts = ReturnType<typeof createAttempts>

/** Finished attempts are kept for a while, to tell a device that asks again what happened. */
const IS_OPEN_SQL = Sql`kind IN ('sign_up', 'sign_in', 'reset')`

export function createAttempts(db: Database) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS attempts (
    id TEXT PRIMARY KEY, kind TEXT NOT NULL, email TEXT NOT NULL, password_hash TEXT,
    code_hash TEXT, expires_at INTEGER NOT NULL, tries INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX IF NOT EXISTS attempts_expires_at ON attempts (expires_at)`)
  const add = db.prepare(
    Sql`INSERT INTO attempts (id, kind, email, password_hash, expires_at) VALUES (?, ?, ?, ?, ?)`,
  )
  const find = db.prepare(
    Sql`SELECT id, kind, email, password_hash AS passwordHash FROM attempts
    WHERE id = ? AND ${IS_OPEN_SQL}`,
  )
  const findFinished = db.prepare(
    Sql`SELECT kind FROM attempts WHERE id = ? AND NOT (${IS_OPEN_SQL})`,
  )
  const setCode = db.prepare(
    Sql`UPDATE attempts SET code_hash = ?, expires_at = ?, tries = 0 WHERE id = ?`,
  )
  const countTry = db.prepare(Sql`UPDATE attempts SET tries = tries + 1
    WHERE id = ? AND tries < ? AND expires_at > ? AND code_hash IS NOT NULL
    RETURNING code_hash AS codeHash`)
  const usable = db.prepare(
    Sql`SELECT 1 FROM attempts WHERE id = ? AND tries < ? AND expires_at > ?`,
  )
  const markFinished = db.prepare(
    Sql`UPDATE attempts SET kind = 'finished_' || kind, code_hash = NULL, password_hash = NULL
    WHERE id = ? AND ${IS_OPEN_SQL}`,
  )
  const sweep = db.prepare(Sql`DELETE FROM attempts WHERE expires_at < ?`)

  return {
    start(attempt: Omit<Attempt, 'id'>): string {
      const now = Date.now()
      // Expired attempts are kept for a while, so that people can still request another code.
      sweep.run(now - ATTEMPT_LIFE_MS)
      const id = randomUUID()
      add.run(id, attempt.kind, attempt.email, attempt.passwordHash, now + ATTEMPT_LIFE_MS)
      return id
    },
    find: (id: string) => find.get(id) as Attempt | undefined,
    newCode(id: string): string {
      const code = String(randomInt(10 ** CODE_DIGITS)).padStart(CODE_DIGITS, '0')
      setCode.run(hashCode(id, code), Date.now() + CODE_LIFE_MS, id)
      return code.replace(/\d{4}(?=\d)/g, '$& ')
    },
    /** False if the code has expired or was guessed too often. Even the right code is then refused. */
    codeIsUsable: (id: string): boolean =>
      usable.get(id, MAX_TRIES_PER_CODE, Date.now()) !== undefined,
    codeIsRight(id: string, code: string): boolean {
      const row = countTry.get(id, MAX_TRIES_PER_CODE, Date.now()) as
        | { codeHash: string }
        | undefined
      if (!row) return false
      return timingSafeEqual(
        Buffer.from(row.codeHash),
        Buffer.from(hashCode(id, code.replace(/\D/g, ''))),
      )
    },
    /** Returns false if another request has already finished the attempt. */
    finish: (id: string): boolean => markFinished.run(id).changes > 0,
    /** Returns a kind such as "finished_reset" if the attempt is finished. Its device may never have received the answer. */
    finishedKind: (id: string): string | undefined => findFinished.get(id)?.kind?.toString(),
  }
}

const hashCode = (id: string, code: string) =>
  createHash('sha256').update(`${id}:${code}`).digest('hex')
