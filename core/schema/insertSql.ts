import { quoteIdent } from './quoteIdent'

/** Takes the values of the columns as parameters, in their order. */
export function insertSql(table: string, columns: string[]): string {
  const names = columns.map(quoteIdent).join(', ')
  return `INSERT INTO ${quoteIdent(table)} (${names}) VALUES (${columns.map(() => '?').join(', ')})`
}
