/** Runs all steps of a generator at once. Elsewhere the same generator pauses between steps to let other work run. */
export function runToEnd<Result>(steps: Generator<undefined, Result>): Result {
  let step = steps.next()
  while (!step.done) step = steps.next()
  return step.value
}
