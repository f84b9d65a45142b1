import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useNow } from '../../base/dates/useNow'
import { showMessage } from '../../base/frame/appMessage'
import { buildNumber } from '../../base/platform/updates/appBuild'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { appUpdates, listTestBuilds } from './appUpdates'
import type { SwitchResult } from './createTestChannel'
import { TestPullRequestsView } from './TestPullRequestsView'
import { buildPullRequestRows, nowRunningView } from './testBuildRows'

/** Lets testers run changes that haven't been released yet. */
export function TestPullRequestsScreen() {
  const now = useNow([])
  const [switching, setSwitching] = useState<number | 'main' | null>(null)
  const builds = useQuery({ queryKey: ['dev-pull-requests'], queryFn: listTestBuilds })
  const channel = appUpdates?.channel
  const info = channel?.running() ?? { kind: 'main' as const }

  async function change(target: number | 'main', run: () => Promise<SwitchResult>): Promise<void> {
    if (switching !== null) return
    setSwitching(target)
    const result = await run()
    // If it succeeds, the app restarts.
    if (result.ok) return
    setSwitching(null)
    showMessage({ kind: 'failure', text: FAILURES[result.reason] })
  }

  return (
    <SettingsPage title="Test builds">
      <TestPullRequestsView
        nowRunning={nowRunningView({
          info,
          buildNumber,
          updatedAt: appUpdates?.madeAt ?? null,
          now,
        })}
        running={info.kind === 'pr' ? info.number : null}
        builds={builds.isError ? 'error' : builds.data && buildPullRequestRows(builds.data)}
        now={now}
        switching={switching}
        onRetry={() => void builds.refetch()}
        onSwitchTo={
          channel && ((build) => change(build.number, () => channel.switchToPullRequest(build)))
        }
        onBackToMain={
          channel && info.kind === 'pr' ? () => change('main', channel.backToMain) : undefined
        }
      />
    </SettingsPage>
  )
}

const FAILURES = { offline: 'No connection.', failed: "Couldn't switch. Try again." }
