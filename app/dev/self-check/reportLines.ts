import type { CheckResult } from './runNativeLibraryCheck'

const DEVICES = { ios: 'on this iPhone', android: 'on this Android', web: 'in this browser' }

export function reportLines({ platform, steps, cleanupError }: CheckResult): string[] {
  const device = DEVICES[platform]
  const cleanupLines =
    cleanupError === null ? [] : [`The test files could not be deleted: ${cleanupError}`]
  const failedIndex = steps.findIndex(({ status }) => status === 'failed')
  const step = steps[failedIndex]
  if (step) {
    const position = `Step ${failedIndex + 1} of ${steps.length}`
    return [`${position} failed ${device}: ${step.title}.`, step.detail, ...cleanupLines]
  }
  const versions = steps.filter(({ id }) => id === 'open' || id === 'addon')
  const summary = `All ${steps.length} steps passed ${device}.`
  return [summary, ...versions.map(({ detail }) => detail), ...cleanupLines]
}
