import { useState } from 'react'
import { ownWording } from '../../base/frame/succeedsOrTells'
import type { Scenario } from './scenarioGroups'

/** Runs one scenario at a time and keeps the output. */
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
      log(`Failed: ${ownWording(error)}`)
    }
    setRunning(null)
  }
  return { lines, running, run }
}
