type Entry<Value> = { value: Value; size: number }

/**
 * A cache that holds at most `maxChars` characters, keys included. When full, it drops the half
 * that was used less recently.
 */
export class BoundedMemo<Value> {
  readonly maxChars: number
  readonly #sizeOf: (value: Value) => number
  #newer = new Map<string, Entry<Value>>()
  #older = new Map<string, Entry<Value>>()
  #newerChars = 0

  constructor(maxChars: number, sizeOf: (value: Value) => number = () => 1) {
    this.maxChars = maxChars
    this.#sizeOf = sizeOf
  }

  get(key: string): Value | undefined {
    const entry = this.#newer.get(key)
    if (entry) return entry.value
    const aged = this.#older.get(key)
    if (!aged) return undefined
    this.#older.delete(key)
    this.#add(key, aged)
    return aged.value
  }

  set(key: string, value: Value): void {
    const size = key.length + this.#sizeOf(value)
    // One huge value would evict everything else.
    if (size > this.maxChars / 2) return
    this.#newerChars -= this.#newer.get(key)?.size ?? 0
    this.#newer.delete(key)
    this.#older.delete(key)
    this.#add(key, { value, size })
  }

  remember(key: string, compute: () => Value): Value {
    const cached = this.get(key)
    if (cached !== undefined) return cached
    const value = compute()
    this.set(key, value)
    return value
  }

  clear(): void {
    this.#newer.clear()
    this.#older.clear()
    this.#newerChars = 0
  }

  get size(): { entries: number; chars: number } {
    let chars = this.#newerChars
    for (const entry of this.#older.values()) chars += entry.size
    return { entries: this.#newer.size + this.#older.size, chars }
  }

  #add(key: string, entry: Entry<Value>): void {
    if (this.#newerChars + entry.size > this.maxChars / 2 && this.#newer.size > 0) {
      this.#older = this.#newer
      this.#newer = new Map()
      this.#newerChars = 0
    }
    this.#newer.set(key, entry)
    this.#newerChars += entry.size
  }
}
