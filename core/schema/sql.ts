declare const ownSql: unique symbol

/** SQL written by our own code. Text from people is passed as parameters instead. */
export type Sql = string & { readonly [ownSql]: true }

/** Builds SQL from numbers and other pieces of SQL: ``Sql`${isLiveNoteSql(Sql`i`)} AND i.id = ?` ``. */
export function Sql(texts: TemplateStringsArray, ...pieces: readonly (Sql | number)[]): Sql {
  return texts.reduce((sql, text, index) => `${sql}${pieces[index - 1]}${text}`) as Sql
}

type Between = ', ' | ' AND ' | ' OR ' | ' UNION ALL ' | ' ' | ',\n'

export function joinSql(pieces: readonly Sql[], between: Between = ', '): Sql {
  return pieces.join(between) as Sql
}

export function quoteIdent(name: string): Sql {
  return `"${name.replaceAll('"', '""')}"` as Sql
}

/** Quotes a text as a value, for statements that can't have parameters, such as triggers. */
export function quoteText(text: string): Sql {
  return `'${text.replaceAll("'", "''")}'` as Sql
}
