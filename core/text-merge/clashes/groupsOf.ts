/*
 * Joins paired numbers with a union-find over parent indices, then collects the members by root in
 * ascending order.
 */
import { intAt } from '../at'

/** Groups the numbers below `count` that are paired, directly or through others. */
export function groupsOf(count: number, pairs: readonly [number, number][]): number[][] {
  const parents = Int32Array.from({ length: count }, (_, index) => index)
  const rootOf = (member: number) => {
    let root = member
    while (intAt(parents, root) !== root) {
      const next = intAt(parents, intAt(parents, root))
      parents[root] = next
      root = next
    }
    return root
  }
  for (const [one, other] of pairs) {
    const [a, b] = [rootOf(one), rootOf(other)]
    // The smaller root wins: pairs 1,4 and 0,4 set the parent of 4 to 1 and that of 1 to 0,
    // leaving 0 as root.
    parents[Math.max(a, b)] = Math.min(a, b)
  }
  const groups = new Map<number, number[]>()
  for (let member = 0; member < count; member++) {
    const root = rootOf(member)
    const group = groups.get(root)
    if (group) group.push(member)
    else groups.set(root, [member])
  }
  return [...groups.values()]
}
