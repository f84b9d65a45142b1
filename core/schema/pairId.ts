/** The id of a row that stands for a pair, such as a note and a fendle. The server computes the same id. */
export function pairId(first: string, second: string): string {
  return `${first}/${second}`
}

export function splitPairId(id: string): [first: string, second: string] {
  const slash = id.indexOf('/')
  if (slash <= 0 || slash === id.length - 1) throw new Error(`Not a pair id: ${id}`)
  return [id.slice(0, slash), id.slice(slash + 1)]
}
