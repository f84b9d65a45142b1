import type { DatabaseSync } from 'node:sqlite'
import { newId } from '@fendles/core/ids/recordId'

export type Person = {
  /** The id of the person's library: the owner of all their rows. */
  userId: string
  email: string
  name: string | null
  passwordHash: string | null
}

export type People = ReturnType<typeof createPeople>

export function createPeople(db: DatabaseSync) {
  db.exec(`CREATE TABLE IF NOT EXISTS people (
    user_id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT, password_hash TEXT,
    settings TEXT NOT NULL DEFAULT '{}', created_at TEXT NOT NULL
  ) STRICT`)
  const columns = 'user_id AS userId, email, name, password_hash AS passwordHash'
  const byEmail = db.prepare(`SELECT ${columns} FROM people WHERE email = ?`)
  const byId = db.prepare(`SELECT ${columns} FROM people WHERE user_id = ?`)
  const all = db.prepare(`SELECT ${columns} FROM people ORDER BY created_at`)
  const add = db.prepare(`INSERT INTO people (user_id, email, name, password_hash, created_at)
    VALUES (?, ?, ?, ?, ?)`)
  const setPassword = db.prepare('UPDATE people SET password_hash = ? WHERE user_id = ?')

  return {
    byEmail: (email: string) => byEmail.get(emailKey(email)) as Person | undefined,
    byId: (userId: string) => byId.get(userId) as Person | undefined,
    all: () => all.all() as Person[],
    add({ email, name, passwordHash }: Omit<Person, 'userId'>): Person {
      const userId = newId()
      add.run(userId, emailKey(email), name, passwordHash, new Date().toISOString())
      return { userId, email: emailKey(email), name, passwordHash }
    },
    setPassword(userId: string, passwordHash: string): void {
      setPassword.run(passwordHash, userId)
    },
  }
}

/** One person however they capitalise their address. */
export function emailKey(email: string): string {
  return email.trim().toLowerCase()
}
