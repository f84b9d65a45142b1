import type { TestBuild } from '@fendles/core/wire/testBuilds'
import { syncedAgoPhrase } from '../../base/library/lastSynced'
import type { RunningInfo } from './testBuild'

/** Sorts builds that fit the installed app to the top. */
export function buildPullRequestRows(builds: TestBuild[]): TestBuild[] {
  return [
    ...builds.filter(({ compatible }) => compatible),
    ...builds.filter(({ compatible }) => !compatible),
  ]
}

export function updatedAgo(time: number, now: number): string {
  return syncedAgoPhrase(Math.max(0, now - time))
}

type Running = {
  info: RunningInfo
  buildNumber: string | null
  /** When the running code was built. Null for the code that the app was installed with. */
  updatedAt: number | null
  now: number
}

export function nowRunningView({ info, buildNumber, updatedAt, now }: Running) {
  const updated = updatedAt === null ? null : `updated ${updatedAgo(updatedAt, now)}`
  if (info.kind === 'pr') {
    const title = info.title === null ? `#${info.number}` : `#${info.number}  ${info.title}`
    return { title, detail: updated ?? 'Just switched' }
  }
  const build = buildNumber && `Build ${buildNumber} (TestFlight)`
  return {
    title: 'main',
    detail: [build, updated].filter(Boolean).join(' · ') || 'Build unknown',
  }
}

export function settingsRunningLine(info: RunningInfo, buildNumber: string | null): string {
  if (info.kind === 'main') {
    return buildNumber ? `Running main · build ${buildNumber}` : 'Running main'
  }
  return info.title === null ? `Running #${info.number}` : `Running #${info.number} · ${info.title}`
}
