import type { TableSync } from './defineTable'

/** The `sync` section of a table that has the same name on the server. */
export function fromServer(table: string, priority = 2): TableSync {
  return { serverTable: table, priority }
}
