// The JavaScript engine on phones doesn't have this method.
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
