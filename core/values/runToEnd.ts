/** Runs a generator to its end, for callers that don't need to pause between its steps. */
export function runToEnd<Result>(steps: Generator<undefined, Result>): Result {
  let step = steps.next()
  while (!step.done) step = steps.next()
  return step.value
}
