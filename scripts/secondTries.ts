import type { Reporter, TestCase } from 'vitest/node'

/** Names the tests that passed only when they were tried again: each hides a fault, seldom its own. */
export default class SecondTries implements Reporter {
  readonly #names: string[] = []

  onTestCaseResult(test: TestCase): void {
    if (test.diagnostic()?.flaky)
      this.#names.push(`${test.module.relativeModuleId}: ${test.fullName}`)
  }

  onTestRunEnd(): void {
    if (this.#names.length === 0) return
    console.log(['Passed only on a second try:', ...this.#names].join('\n  '))
  }
}
