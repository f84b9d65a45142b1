import { randomInt } from 'node:crypto'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { PairingCode } from '@fendles/core/wire/imports'
import { hashSecret } from '../people/secrets'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { pairing_codes } from '../storage/serverTables'

const CODE_LIFETIME_MS = 10 * 60_000
const CODE_LENGTH = 8
/** No two characters look alike, and without vowels they form hardly any words. */
const CODE_CHARACTERS = 'CDFGHJKMNPQRTVWXY23456789'

export type KnownCode = { account: AccountId; codeHash: string }

/** Replaces the person's previous code. */
export function newPairingCode(db: Database, account: AccountId): PairingCode {
  const characters = Array.from({ length: CODE_LENGTH }, () =>
    CODE_CHARACTERS.charAt(randomInt(CODE_CHARACTERS.length)),
  )
  const code = characters.join('')
  const now = Date.now()
  const expiresAt = isoNow(new Date(now + CODE_LIFETIME_MS))
  const row = { id: account, code_hash: hashSecret(code), expires_at: expiresAt }
  accountRows(db, account).save(pairing_codes, row)
  return { code, issuedAt: isoNow(new Date(now)), expiresAt }
}

/** The code must have been valid at `time`. People may type it with spaces, hyphens and lower-case letters. */
export function findPairingCode(db: Database, typed: string, time: string): KnownCode | null {
  const codeHash = hashSecret(typed.replace(/[\s-]/g, '').toUpperCase())
  const sql = Sql`SELECT account FROM pairing_codes WHERE code_hash = ? AND expires_at > ?`
  const row = prepared(db, sql).get(codeHash, time)
  return row ? { account: idFrom(String(row.account)), codeHash } : null
}
