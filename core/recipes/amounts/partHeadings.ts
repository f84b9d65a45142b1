/**
 * Returns the heading above each line of a grouped list, for example `['Dough', null, '']` for the
 * groups `['Dough', 'Dough', null]`. A list with only one group needs no headings.
 */
export function partHeadings(groups: readonly (string | null | undefined)[]): (string | null)[] {
  const names = groups.map((group) => group?.trim() ?? '')
  if (new Set(names).size < 2) return names.map(() => null)
  return names.map((name, index) => {
    const previous = names[index - 1] ?? ''
    return name === previous ? null : name
  })
}
