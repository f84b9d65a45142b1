const DEFAULT_STEPS = 250_000
const MAX_STEPS = 1_000_000

/**
 * How much work a diff or merge may still do. Once it is used up, stages return coarser results or throw
 * `BudgetSpentError`.
 */
export type WorkBudget = { steps: number }

export function workBudget(steps: number = DEFAULT_STEPS): WorkBudget {
  if (!Number.isInteger(steps) || steps < 0 || steps > MAX_STEPS) {
    throw new RangeError(
      `budget must be a whole number of steps from 0 to ${MAX_STEPS} (got ${steps})`,
    )
  }
  return { steps }
}

/**
 * Runs jobs smallest first, each with a share of the budget in proportion to its size. What a small job doesn't use
 * goes to the larger ones.
 */
export function shareBudget<Job extends { size: number }>(
  budget: WorkBudget,
  jobs: readonly Job[],
  work: (job: Job, share: WorkBudget) => void,
): void {
  let size = jobs.reduce((sum, job) => sum + job.size, 0)
  for (const job of jobs.toSorted((a, b) => a.size - b.size)) {
    const steps = Math.floor((budget.steps * job.size) / size)
    const share = { steps }
    work(job, share)
    budget.steps = Math.max(0, budget.steps - (steps - share.steps))
    size -= job.size
  }
}

/** Thrown by work that can't return a coarser result. */
export class BudgetSpentError extends Error {
  override name = 'BudgetSpentError'
}

/** Call this before the work, so that it never starts with too little budget. */
export function spend(budget: WorkBudget, steps: number): void {
  budget.steps -= steps
  if (budget.steps < 0) throw new BudgetSpentError('The work budget is used up.')
}
