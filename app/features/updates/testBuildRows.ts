import type { TestBuild } from '@fendles/core/wire/testBuilds'
import { syncedAgoPhrase } from '../../base/library/lastSynced'
import type { RunningInfo } from './testBuild'

/** Those that fit the installed app come first. */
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
  /** When the code that runs was made; null for the code that came with the app. */
  updatedAt: number | null
  now: number
}

/** "#57  Faster start" and "updated 3 min ago". */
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

/** "Running main · build 412", for the row that leads to the test builds. */
export function settingsRunningLine(info: RunningInfo, buildNumber: string | null): string {
  if (info.kind === 'main') {
    return buildNumber ? `Running main · build ${buildNumber}` : 'Running main'
  }
  return info.title === null ? `Running #${info.number}` : `Running #${info.number} · ${info.title}`
}
