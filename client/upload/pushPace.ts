import { SYNC_PUSH_MAX_OPS, SYNC_PUSH_SERVER_BUDGET_MS } from '@fendles/core/limits/limits'

/** Finds out how many operations the server can handle in one request without timing out. */
export function createPushPace(ceiling = SYNC_PUSH_MAX_OPS, budgetMs = SYNC_PUSH_SERVER_BUDGET_MS) {
  let current = ceiling
  // After a timeout, requests stay small until this many operations have been answered in time.
  let timeoutDebt = 0
  return {
    limit: () => current,
    record({ ops, ms, timedOut = false }: { ops: number; ms: number; timedOut?: boolean }): void {
      const canGrow = !timedOut && timeoutDebt === 0
      current = nextPushLimit({ current, ops, ms, timedOut, ceiling, budgetMs, canGrow })
      timeoutDebt = timedOut ? Math.max(timeoutDebt, ops) : Math.max(0, timeoutDebt - ops)
    },
  }
}

type LastPush = {
  current: number
  ops: number
  ms: number
  timedOut: boolean
  ceiling: number
  budgetMs: number
  canGrow: boolean
}

function nextPushLimit(push: LastPush): number {
  const { current, ops, ms, timedOut, ceiling, budgetMs, canGrow } = push
  const within = (limit: number) => Math.min(Math.max(Math.floor(limit), 1), ceiling)
  if (ops === 0) return current
  if (timedOut) return within(Math.min(current, ops) / 2)
  const fitting = within((budgetMs * ops) / ms)
  if (fitting < current || !canGrow) return Math.min(fitting, current)
  return Math.min(fitting, current * 2)
}
