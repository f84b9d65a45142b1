import { useState } from 'react'
import { errorMessageOf } from '../../base/frame/succeedsOrShowsError'
import type { Scenario } from './scenarioGroups'

export function useScenarioRun() {
  const [lines, setLines] = useState<readonly string[]>([])
  const [running, setRunning] = useState<string | null>(null)
  const log = (line: string) => setLines((before) => [...before, line])

  async function run(scenario: Scenario): Promise<void> {
    setRunning(scenario.label)
    log(`> ${scenario.label}`)
    try {
      await scenario.run(log)
    } catch (error) {
      log(`Failed: ${errorMessageOf(error)}`)
    }
    setRunning(null)
  }
  return { lines, running, run }
}
