import { z } from 'zod'
import { readDeviceState } from './clientState'
import type { LibraryReader } from './port'

const stampSchema = z.object({ userId: z.string().min(1) })

/** Refuses work for an account that this library isn't stamped with. */
export async function requireLibraryAccount(tx: LibraryReader, userId: string): Promise<void> {
  const stamp = await readDeviceState(tx, 'account')
  if (userId === '' || stampedUser(stamp) !== userId) {
    throw new Error('This library belongs to another account.')
  }
}

function stampedUser(stamp: string | null): string | null {
  try {
    return stampSchema.parse(JSON.parse(stamp ?? '')).userId
  } catch {
    return null
  }
}
