import type { Reporter, TestCase } from 'vitest/node'

/** Lists the tests that only passed on a retry. Each points to a fault, usually outside the test itself. */
export default class SecondTries implements Reporter {
  readonly #lines: string[] = []

  onTestCaseResult(test: TestCase): void {
    if (!test.diagnostic()?.flaky) return
    this.#lines.push(`${test.module.relativeModuleId}: ${test.fullName}`)
    for (const { message, stacks = [] } of test.result().errors ?? []) {
      const frame = stacks.find(({ file }) => file.endsWith(test.module.relativeModuleId))
      this.#lines.push(`  line ${frame?.line}: ${message}`.replaceAll('\n', '\n    '))
    }
  }

  onTestRunEnd(): void {
    if (this.#lines.length === 0) return
    console.log(['Passed only on a second try:', ...this.#lines].join('\n  '))
  }
}
