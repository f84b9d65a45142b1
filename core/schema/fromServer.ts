import type { TableSync } from './defineTable'

/** The sync section of a table that the server streams under the same name. */
export function fromServer(table: string, priority = 2): TableSync {
  return { serverTable: table, priority, ownedBy: { owner: 'user_id' } }
}
