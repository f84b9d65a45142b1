/**
 * Runs a generator to its end without pausing. Elsewhere the same generator pauses between steps to let other work run.
 */
export function runToEnd<Result>(steps: Generator<undefined, Result>): Result {
  let step = steps.next()
  while (!step.done) step = steps.next()
  return step.value
}
