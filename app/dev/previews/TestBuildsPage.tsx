import type { TestBuild } from '@fendles/core/wire/testBuilds'
import { useLocalSearchParams } from 'expo-router'
import type { ComponentProps } from 'react'
import { showMessage } from '../../base/frame/appMessage'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { TestPullRequestsView } from '../../features/updates/TestPullRequestsView'
import type { RunningInfo } from '../../features/updates/testBuild'
import { buildPullRequestRows, nowRunningView } from '../../features/updates/testBuildRows'

const NOW = Date.parse('2026-05-04T12:00:00Z')
const minutesAgo = (minutes: number) => NOW - minutes * 60_000

const build = (number: number, title: string, minutes: number, compatible = true): TestBuild => ({
  number,
  title,
  compatible,
  author: 'ada',
  updatedAt: new Date(minutesAgo(minutes)).toISOString(),
})

const builds = buildPullRequestRows([
  build(61, 'Maps that work without a network', 9000, false),
  build(57, 'Start in half the time', 3),
  build(
    58,
    'Recipes: keep the amounts of a cook, even after the page that they were read from is gone',
    90,
  ),
])

type Sample = Partial<
  Pick<ComponentProps<typeof TestPullRequestsView>, 'builds' | 'switching'> & { info: RunningInfo }
>

const info: RunningInfo = { kind: 'pr', number: 57, title: 'Start in half the time' }

export const testBuildSamples: Record<string, Sample> = {
  'On main': { builds },
  'On a test build': { builds, info },
  Switching: { builds, switching: 58 },
  'Back to main': { builds, info, switching: 'main' },
  'None to try': { builds: [] },
  'List not read': { builds: 'error' },
  'Being read': {},
}

const showReceipt = (text: string) => showMessage({ kind: 'receipt', text })

/** The list of test builds as shown on phones. Browsers can't install them. */
export function TestBuildsPage() {
  const { sample = 'On main' } = useLocalSearchParams<{ sample?: string }>()
  const { info, builds, switching = null } = testBuildSamples[sample] ?? {}
  const running = info ?? { kind: 'main' }
  const updatedAt = minutesAgo(3)
  return (
    <ScreenFrame title="Test builds" eyebrow="SETTINGS ›" back="/dev/gallery?page=test-builds">
      <TestPullRequestsView
        nowRunning={nowRunningView({ info: running, buildNumber: '412', updatedAt, now: NOW })}
        running={running.kind === 'pr' ? running.number : null}
        builds={builds}
        now={NOW}
        switching={switching}
        onRetry={() => showReceipt('Try again')}
        onSwitchTo={({ number }) => showReceipt(`To #${number}`)}
        onBackToMain={running.kind === 'pr' ? () => showReceipt('Back to main') : undefined}
      />
    </ScreenFrame>
  )
}
