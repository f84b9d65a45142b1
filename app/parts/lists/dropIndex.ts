/** The new index of a row that was dragged by `offset` points. `centres` are the middles of all rows. */
export function dropIndex(centres: readonly number[], from: number, offset: number): number {
  const target = (centres[from] ?? 0) + offset
  const distance = (at: number) => Math.abs((centres[at] ?? 0) - target)
  return [...centres.keys()].reduce((best, at) => (distance(at) < distance(best) ? at : best), from)
}
