import { type AccountId, idFrom, newId, type PersonId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import type { Database } from '../storage/database'
import { newSecret } from './secrets'

export type Person = {
  id: PersonId
  /** The id of the person's account, which owns all their rows. */
  userId: AccountId
  email: string
  name: string | null
  passwordHash: string | null
}

export type NewPerson = Omit<Person, 'id' | 'userId'>

export type People = ReturnType<typeof createPeople>

export function createPeople(db: Database) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS people (
    id TEXT NOT NULL UNIQUE, user_id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, name TEXT,
    password_hash TEXT, settings TEXT NOT NULL DEFAULT '{}', created_at TEXT NOT NULL
  ) STRICT`)
  // Accounts whose rows and files still have to be deleted.
  db.exec(Sql`CREATE TABLE IF NOT EXISTS deleted_accounts (user_id TEXT PRIMARY KEY) STRICT`)
  const columns = Sql`id, user_id AS userId, email, name, password_hash AS passwordHash`
  const byEmail = db.prepare(Sql`SELECT ${columns} FROM people WHERE email = ?`)
  const byId = db.prepare(Sql`SELECT ${columns} FROM people WHERE id = ?`)
  const owner = db.prepare(Sql`SELECT ${columns} FROM people WHERE user_id = ?`)
  const all = db.prepare(Sql`SELECT ${columns} FROM people ORDER BY created_at`)
  const add =
    db.prepare(Sql`INSERT INTO people (id, user_id, email, name, password_hash, created_at)
    VALUES (?, ?, ?, ?, ?, ?)`)
  const setPassword = db.prepare(Sql`UPDATE people SET password_hash = ? WHERE id = ?`)
  const remove = db.prepare(Sql`DELETE FROM people WHERE user_id = ?`)
  const addDeleted = db.prepare(Sql`INSERT INTO deleted_accounts VALUES (?) ON CONFLICT DO NOTHING`)
  const deleted = db.prepare(Sql`SELECT user_id AS userId FROM deleted_accounts`)
  const forgetDeleted = db.prepare(Sql`DELETE FROM deleted_accounts WHERE user_id = ?`)

  return {
    byEmail: (email: string) => byEmail.get(emailKey(email)) as Person | undefined,
    byId: (id: string) => byId.get(id) as Person | undefined,
    ownerOf: (userId: AccountId) => owner.get(userId) as Person | undefined,
    all: () => all.all() as Person[],
    add({ email, name, passwordHash }: NewPerson): Person {
      const person = {
        // Not a UUID, so that it can't be mistaken for the account's id.
        id: idFrom<PersonId>(`person_${newSecret()}`),
        userId: newId(),
        email: emailKey(email),
      }
      const { id, userId } = person
      add.run(id, userId, person.email, name, passwordHash, new Date().toISOString())
      return { ...person, name, passwordHash }
    },
    setPassword(id: string, passwordHash: string): void {
      setPassword.run(passwordHash, id)
    },
    remove(userId: AccountId): void {
      remove.run(userId)
      addDeleted.run(userId)
    },
    deleted: () => deleted.all().map(({ userId }) => idFrom<AccountId>(String(userId))),
    forgetDeleted(userId: AccountId): void {
      forgetDeleted.run(userId)
    },
  }
}

export function emailKey(email: string): string {
  return email.trim().toLowerCase()
}

/** The name that others see: the person's own name, or else one made from their email address, such as "Nora Berg". */
export function shownName({ name, email }: Pick<Person, 'name' | 'email'>): string {
  const words = email.slice(0, email.lastIndexOf('@')).split(/[._]+/)
  return name?.trim() || words.map(startWithCapital).join(' ').trim() || email
}
