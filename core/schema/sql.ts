declare const ownSql: unique symbol

/** SQL that our own code wrote. What people wrote goes into the parameters of a statement. */
export type Sql = string & { readonly [ownSql]: true }

/** Writes SQL around numbers and other pieces of SQL: ``Sql`${isLiveNoteSql(Sql`i`)} AND i.id = ?` ``. */
export function Sql(texts: TemplateStringsArray, ...pieces: readonly (Sql | number)[]): Sql {
  return texts.reduce((sql, text, index) => `${sql}${pieces[index - 1]}${text}`) as Sql
}

type Between = ', ' | ' AND ' | ' OR ' | ' UNION ALL ' | ' ' | ',\n'

export function joinSql(pieces: readonly Sql[], between: Between = ', '): Sql {
  return pieces.join(between) as Sql
}

/** The name of a table or column. */
export function quoteIdent(name: string): Sql {
  return `"${name.replaceAll('"', '""')}"` as Sql
}

/** A text as a value, for statements that take no parameters, such as those of triggers. */
export function quoteText(text: string): Sql {
  return `'${text.replaceAll("'", "''")}'` as Sql
}
