import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'

/** A person's rows are divided by how soon devices need them: 1 is sent first, 3 last. */
const PRIORITIES = [1, 2, 3] as const

export function ownBucket(userId: AccountId | '', priority: number): string {
  return `${userId}/${priority}`
}

export function bucketsOf(userId: AccountId): string[] {
  return PRIORITIES.map((priority) => ownBucket(userId, priority))
}

export function accountOfBucketSql(bucket: Sql): Sql {
  return Sql`substr(${bucket}, 1, instr(${bucket}, '/') - 1)`
}

export function accountOfBucket(bucket: string): string {
  return bucket.slice(0, bucket.lastIndexOf('/'))
}
