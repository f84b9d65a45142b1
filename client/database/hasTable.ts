import type { LibraryReader } from './port'

export async function hasTable(db: LibraryReader, table: string): Promise<boolean> {
  const sql = "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?"
  return (await db.get(sql, [table])) !== null
}
