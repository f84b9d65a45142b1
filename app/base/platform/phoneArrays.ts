// The JavaScript engine on phones has the other copying array methods, but not this one.
if (!Array.prototype.toSorted) {
  Object.defineProperty(Array.prototype, 'toSorted', {
    value<Item>(this: Item[], compare?: (a: Item, b: Item) => number): Item[] {
      return [...this].sort(compare)
    },
    writable: true,
    configurable: true,
  })
}

export {}
