import { median } from './median'

/**
 * The median time of each function in milliseconds. The functions take turns, so that other work on the machine slows
 * all of them down equally.
 */
export async function mediansInTurn(
  rounds: number,
  works: (() => Promise<unknown>)[],
): Promise<number[]> {
  const times = works.map((): number[] => [])
  for (let round = 0; round < rounds; round++) {
    for (const [index, work] of works.entries()) {
      const started = performance.now()
      await work()
      times[index]?.push(performance.now() - started)
    }
  }
  return times.map(median)
}
