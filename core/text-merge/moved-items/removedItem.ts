import { at, intAt } from '../at'

/** A base line, and the change of the wanted text that removed it whole. */
export type RemovedLine = { index: number; line: number }

/**
 * All removed base lines with the same item text. Lines that are settled are dropped; links skip
 * over them, so walking a long checklist again stays cheap.
 */
export class RemovedItem {
  private readonly next: Int32Array

  constructor(
    readonly tokens: readonly string[],
    readonly entries: readonly RemovedLine[],
  ) {
    this.next = Int32Array.from({ length: entries.length + 1 }, (_, index) => index)
  }

  /** The first entry at or after an index that was not dropped, or the number of entries. */
  alive(index: number): number {
    let found = index
    while (intAt(this.next, found) !== found) found = intAt(this.next, found)
    for (let passed = index; passed !== found; ) {
      const next = intAt(this.next, passed)
      this.next[passed] = found
      passed = next
    }
    return found
  }

  drop(index: number): void {
    this.next[index] = index + 1
  }

  /** The first entry left below a base line. */
  firstAfter(line: number): number {
    let low = 0
    let high = this.entries.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (at(this.entries, middle).line <= line) low = middle + 1
      else high = middle
    }
    return this.alive(low)
  }
}
