import { at } from '@fendles/core/values/at'

/** Enough that a thread never waits for its next work. */
const MAX_AHEAD = 5

/** Begins the work for the next elements while the one before is still at use. Their order stays. */
export async function* inAdvance<Element, Result>(
  source: AsyncIterable<Element>,
  work: (element: Element) => Promise<Result>,
): AsyncGenerator<Result> {
  const begun: Promise<Result>[] = []
  for await (const element of source) {
    const result = work(element)
    // It may fail before its turn comes, or when nobody wants it any more.
    result.catch(() => {})
    begun.push(result)
    if (begun.length > MAX_AHEAD) yield await at(begun.splice(0, 1), 0)
  }
  for (const result of begun) yield await result
}
