import type { Reporter, TestModule, TestSpecification } from 'vitest/node'

const EVERY_MS = 30_000

export default class TestProgress implements Reporter {
  #all = 0
  #done = 0
  #told = 0

  onTestRunStart(files: readonly TestSpecification[]): void {
    this.#all = files.length
    this.#done = 0
    this.#told = Date.now()
  }

  onTestModuleEnd({ project }: TestModule): void {
    this.#done++
    if (Date.now() - this.#told < EVERY_MS) return
    this.#told = Date.now()
    console.log(`${this.#done} of ${this.#all} test files done, now: ${project.name}`)
  }
}
