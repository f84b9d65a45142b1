import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from './port'

/** If the work fails, undoes only its own changes and throws the error. */
export async function inSavepoint<Result>(
  tx: LibraryTransaction,
  work: () => Promise<Result>,
): Promise<Result> {
  await tx.execute(Sql`SAVEPOINT work`)
  try {
    return await work()
  } catch (error) {
    await tx.execute(Sql`ROLLBACK TO work`)
    throw error
  } finally {
    await tx.execute(Sql`RELEASE work`)
  }
}
