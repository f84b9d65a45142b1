import { intAt } from '../at'
import type { LineItems } from '../changes/lineItems'

const UNKNOWN = -2

/**
 * Base lines that the wanted text kept as they are and that can't be taken for another line. They
 * bound the stretch in which an item may have moved.
 */
export class FixedLines {
  private readonly inBase: Map<string, number>
  private readonly inWanted: Map<string, number>
  private readonly above: Int32Array
  private readonly below: Int32Array

  constructor(
    private readonly base: LineItems,
    private readonly wanted: LineItems,
    private readonly changed: ReadonlySet<number>,
  ) {
    this.inBase = countItems(base)
    this.inWanted = countItems(wanted)
    this.above = new Int32Array(base.lines.length).fill(UNKNOWN)
    this.below = this.above.slice()
  }

  /** The nearest fixed line from a line on, itself included; past either end there is none. */
  nearestFixed(line: number, direction: -1 | 1): number {
    const count = this.base.lines.length
    const known = direction < 0 ? this.above : this.below
    const beyond = direction < 0 ? -1 : count
    let found = line
    while (found >= 0 && found < count) {
      const answer = intAt(known, found)
      if (answer !== UNKNOWN) {
        found = answer
        break
      }
      if (this.isFixed(found)) break
      found += direction
    }
    if (found < 0 || found >= count) found = beyond
    for (let passed = line; passed >= 0 && passed < count; passed += direction) {
      if (intAt(known, passed) !== UNKNOWN) break
      known[passed] = found
      if (passed === found) break
    }
    return found
  }

  private isFixed(line: number): boolean {
    const item = this.base.itemOf(line)
    return (
      item !== '' &&
      !this.changed.has(line) &&
      this.inBase.get(item) === 1 &&
      this.inWanted.get(item) === 1 &&
      this.wanted.linesGrownFrom(this.base.tokensOf(line)).length === 1
    )
  }
}

function countItems(side: LineItems): Map<string, number> {
  const counts = new Map<string, number>()
  side.lines.forEach((_, line) => {
    const item = side.itemOf(line)
    counts.set(item, (counts.get(item) ?? 0) + 1)
  })
  return counts
}
