/**
 * What stands above each line of a list in parts: the name of its part where one begins, an empty
 * heading where a part only ends, else null. A list with one part needs none.
 */
export function partHeadings(groups: readonly (string | null | undefined)[]): (string | null)[] {
  const names = groups.map((group) => group?.trim() ?? '')
  if (new Set(names).size < 2) return names.map(() => null)
  return names.map((name, index) => {
    const previous = names[index - 1] ?? ''
    return name === previous ? null : name
  })
}
