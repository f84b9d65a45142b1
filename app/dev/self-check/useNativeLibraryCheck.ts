import { useState } from 'react'
import { reportLines } from './reportLines'
import { type CheckResult, runNativeLibraryCheck } from './runNativeLibraryCheck'
import { thisDevice } from './thisDevice'

export const NATIVE_CHECK_WORDING = {
  title: 'Check the new database',
  idle: 'Opens a test database with the new library, loads the sync add-on and runs a search.',
  run: 'Run',
  running: 'Checking',
  runningDetail: 'Running the steps now.',
}

export function useNativeLibraryCheck() {
  const [result, setResult] = useState<CheckResult | null>(null)
  const [running, setRunning] = useState(false)

  async function onRun(): Promise<void> {
    if (running) return
    setRunning(true)
    const check = runNativeLibraryCheck(thisDevice).then(setResult)
    await check.finally(() => setRunning(false))
  }
  return { detail: running ? NATIVE_CHECK_WORDING.runningDetail : detailOf(result), running, onRun }
}

function detailOf(result: CheckResult | null): string {
  return result === null ? NATIVE_CHECK_WORDING.idle : reportLines(result).join('\n')
}
