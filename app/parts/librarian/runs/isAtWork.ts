import type { AgentRun } from '@fendles/core/wire/agentRuns'

export function isAtWork({ finishedAt }: Pick<AgentRun, 'finishedAt'>): boolean {
  return !finishedAt
}
