import { at } from '@fendles/core/values/at'

/** Enough to keep both worker threads of an export busy. */
const MAX_AHEAD = 5

/** Starts working on the next elements while the current result is being used. Keeps the order. */
export async function* mapAhead<Element, Result>(
  source: AsyncIterable<Element>,
  work: (element: Element) => Promise<Result>,
): AsyncGenerator<Result> {
  const begun: Promise<Result>[] = []
  for await (const element of source) {
    const result = work(element)
    // Prevents an unhandled rejection if the work fails before its result is needed. The error is thrown later.
    result.catch(() => {})
    begun.push(result)
    if (begun.length > MAX_AHEAD) yield await at(begun.splice(0, 1), 0)
  }
  for (const result of begun) yield await result
}
