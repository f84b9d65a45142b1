import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'

/** Devices download a person's rows in buckets, by how soon they need them: 1 is sent first, 3 last. */
const PRIORITIES = [1, 2, 3] as const

/** The priority of most tables, such as notes and fendles. */
export const NOTES_PRIORITY = 2

/** Without a `userId`, returns only the ending. Triggers put it behind the row's account. */
export function ownBucket(userId: AccountId | '', priority: number): string {
  return `${userId}/${priority}`
}

export function bucketsOf(userId: AccountId): string[] {
  return PRIORITIES.map((priority) => ownBucket(userId, priority))
}

/**
 * The newest notes, with their fendles. A new device downloads them first, because a large library takes minutes. The same
 * rows are in the bucket with all notes, so devices drop this one when they have both.
 */
export function newestBucket(userId: AccountId): string {
  return `${userId}/newest`
}

export const isNewestBucket = (bucket: string) => bucket.endsWith('/newest')

export function accountOfBucketSql(bucket: Sql): Sql {
  return Sql`substr(${bucket}, 1, instr(${bucket}, '/') - 1)`
}

export function accountOfBucket(bucket: string): string {
  return bucket.slice(0, bucket.lastIndexOf('/'))
}
