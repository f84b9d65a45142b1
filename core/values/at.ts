export function at<T>(list: readonly T[], index: number): T {
  const element = list[index]
  if (element === undefined) throw new RangeError(`There is no element ${index}.`)
  return element
}

/** `at` for integer arrays. Separate, because a function is faster if it always gets the same kind of array. */
export function intAt(list: Int32Array, index: number): number {
  const element = list[index]
  if (element === undefined) throw new RangeError(`There is no integer ${index}.`)
  return element
}
