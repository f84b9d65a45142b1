import type { Reporter, TestModule, TestSpecification } from 'vitest/node'

const EVERY_MS = 30_000

export default class TestProgress implements Reporter {
  #total = 0
  #done = 0
  #lastReportMs = 0

  onTestRunStart(files: readonly TestSpecification[]): void {
    this.#total = files.length
    this.#done = 0
    this.#lastReportMs = Date.now()
  }

  onTestModuleEnd({ project }: TestModule): void {
    this.#done++
    if (Date.now() - this.#lastReportMs < EVERY_MS) return
    this.#lastReportMs = Date.now()
    console.log(`${this.#done} of ${this.#total} test files done, now: ${project.name}`)
  }
}
