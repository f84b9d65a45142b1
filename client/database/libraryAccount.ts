import { z } from 'zod'
import type { LibraryReader } from './port'

const stampSchema = z.object({ userId: z.string().min(1) })

/** Refuses work for an account that this library isn't stamped with. */
export async function requireLibraryAccount(tx: LibraryReader, userId: string): Promise<void> {
  const sql = 'SELECT value FROM client_state WHERE name = ?'
  const row = await tx.get<{ value: string }>(sql, ['account'])
  if (userId === '' || stampedUser(row?.value) !== userId) {
    throw new Error('This library belongs to another account.')
  }
}

function stampedUser(stamp: string | undefined): string | null {
  try {
    return stampSchema.parse(JSON.parse(stamp ?? '')).userId
  } catch {
    return null
  }
}
