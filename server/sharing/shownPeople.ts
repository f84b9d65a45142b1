import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { SharingRole } from '@fendles/core/wire/sharing'
import { shownName } from '../people/people'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'

/** Somebody with access to a note or fendle, including the owner. */
export type SharePerson = { account: AccountId; role: SharingRole }

type ShownPerson = {
  id: AccountId
  /** The name that others see. */
  name: string
  /** Null if the person hasn't entered a name. */
  givenName: string | null
  email: string
}

export function shownPeople(db: Database, accounts: readonly AccountId[]): ShownPerson[] {
  const sql = Sql`SELECT user_id AS id, name AS givenName, email FROM people
    WHERE user_id IN (SELECT value FROM json_each(?))`
  const found = prepared(db, sql).all(JSON.stringify(accounts)) as Omit<ShownPerson, 'name'>[]
  return found.map((one) => ({
    ...one,
    name: shownName({ name: one.givenName, email: one.email }),
  }))
}
