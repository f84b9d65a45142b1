import { DAY_MS } from '@fendles/core/dates/zones'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isOfDeletedAccount } from '../storage/accountGuards'
import type { Database } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'

const KINDS = [
  'file_notes',
  'read_note',
  'read_again',
  'read_file',
  'read_recipes',
  'read_recipe',
  'transcribe',
  'embed_note',
  'change_library',
  'look_through',
  'wait_for_night',
  'plan_shape',
  'read_older',
  'import_notes',
] as const

export type Job = {
  kind: (typeof KINDS)[number]
  account: AccountId
  /** Identifies what the job is about, such as a note, file, run or the account itself. */
  subject: string
}

/** `tries` is how often the job has failed so far. */
export type Worker = (job: Job & { tries: number }, stopped: AbortSignal) => Promise<void>

export type JobWorkers = Record<Job['kind'], Worker>

export type Jobs = ReturnType<typeof createJobs>

/** Called when a job is given up, so that nobody keeps waiting for its result. */
type LostJobs = Partial<Record<Job['kind'], (job: Job) => void>>

/** For each kind of job, so that one kind doesn't block the others. */
const MAX_CONCURRENT = 12
/** Beyond MAX_CONCURRENT, each account can still run one job, so that nobody waits for other people's slow jobs. */
const MAX_CONCURRENT_ACCOUNTS = 40
const MAX_CONCURRENT_PER_ACCOUNT = 4
/**
 * A job that was interrupted by a crash first runs on trial for this time, without other such jobs, so that the next
 * crash shows which of them causes it. After each further crash, its trial takes TRIAL_GROWTH times as long.
 */
const TRIAL_MS = 20_000
const TRIAL_GROWTH = 4
const FIRST_PAUSE_MS = 1000
const MAX_PAUSE_MS = 3600_000
/** Jobs are never scheduled further ahead. If one seems to be, the system time was set back, and the job is due now. */
const MAX_WAIT_MS = 2 * DAY_MS

type StoredJob = Job & {
  tries: number
  /** How often the server has crashed while the job was running. */
  ends: number
}

type DueTimes = [from: number, to: number]

type RunningJob = {
  job: StoredJob
  isOnTrial: boolean
  stopping: AbortController
  ended: Promise<void>
}

/** Retries, because an error such as a full disk would otherwise stop the server for everybody. */
async function saveWithRetries(write: () => void, stopped: AbortSignal): Promise<void> {
  while (true) {
    try {
      return write()
    } catch (error) {
      console.error(error)
      if (stopped.aborted) return
      await new Promise((resolve) => setTimeout(resolve, FIRST_PAUSE_MS))
    }
  }
}

/** A job queue that is stored in the database, so that jobs survive restarts and crashes. */
export function createJobs(db: Database, wakeUps: WakeUps) {
  db.exec(Sql`
    DROP INDEX IF EXISTS jobs_due;
    CREATE TABLE IF NOT EXISTS jobs (
      kind TEXT NOT NULL, account TEXT NOT NULL, subject TEXT NOT NULL, due INTEGER NOT NULL,
      tries INTEGER NOT NULL, state TEXT NOT NULL, ends INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (kind, account, subject)
    ) STRICT, WITHOUT ROWID`)
  // Jobs that are still marked as running or on trial were interrupted by a crash, because a normal shutdown leaves
  // none. A job that was on trial probably caused the crash and is given up.
  db.exec(Sql`
    CREATE INDEX IF NOT EXISTS jobs_of_kind_due ON jobs (kind, state, due);
    CREATE INDEX IF NOT EXISTS jobs_of_person_due ON jobs (kind, state, account, due);
    UPDATE jobs SET ends = ends + 1, state = iif(state = 'trial', 'lost', 'waiting')
      WHERE state IN ('running', 'trial')`)
  const insert = Sql`INSERT INTO jobs (kind, account, subject, due, tries, state)
    VALUES (?, ?, ?, ?, 0, 'waiting') ON CONFLICT`
  // A job that is requested again while it runs will run once more, because the current run may miss the latest
  // changes.
  const save = db.prepare(
    Sql`${insert} DO UPDATE SET due = excluded.due, tries = 0, state = 'waiting'`,
  )
  const saveNew = db.prepare(Sql`${insert} DO NOTHING`)
  const isAnyDue = db.prepare(Sql`SELECT 1 FROM jobs
    WHERE kind = ? AND state = 'waiting' AND due BETWEEN ? AND ? LIMIT 1`)
  const nextAccount = db.prepare(Sql`SELECT account FROM jobs
    WHERE kind = ? AND state = 'waiting' AND account > ? AND due BETWEEN ? AND ?
    ORDER BY account LIMIT 1`)
  const dueOf = db.prepare(Sql`SELECT kind, account, subject, tries, ends FROM jobs
    WHERE kind = ? AND state = 'waiting' AND account = ? AND due BETWEEN ? AND ?
    ORDER BY due LIMIT ${MAX_CONCURRENT_PER_ACCOUNT + 1}`)
  const nextDue = db.prepare(Sql`SELECT due FROM jobs
    WHERE kind = ? AND state = 'waiting' AND due > ? ORDER BY due LIMIT 1`)
  const lost = db.prepare(Sql`SELECT kind, account, subject FROM jobs WHERE state = 'lost'`)
  const isThisJob = Sql`kind = ? AND account = ? AND subject = ?`
  const isThisRun = Sql`${isThisJob} AND state IN ('running', 'trial')`
  const setState = db.prepare(Sql`UPDATE jobs SET state = ? WHERE ${isThisJob}`)
  const endTrial = db.prepare(Sql`UPDATE jobs SET state = 'running' WHERE ${isThisRun}`)
  const finish = db.prepare(Sql`DELETE FROM jobs WHERE ${isThisRun}`)
  const postpone = db.prepare(Sql`UPDATE jobs SET state = 'waiting', due = ?, tries = tries + ?
    WHERE ${isThisRun}`)

  const checksByKind = new Map<Job['kind'], () => void>()
  const running = new Set<RunningJob>()

  function startKind(kind: Job['kind'], work: Worker) {
    let isStopped = false
    let timer: ReturnType<typeof setTimeout> | undefined
    let lastAccount = ''

    async function run(job: StoredJob, { signal }: AbortController): Promise<void> {
      const { account, subject, tries } = job
      const saveState = (write: () => void) => saveWithRetries(write, signal)
      const retryAt = (due: number, addedTries: number) =>
        saveState(() => postpone.run(due, addedTries, kind, account, subject))
      const state = job.ends > 0 ? 'trial' : 'running'
      await saveState(() => setState.run(state, kind, account, subject))
      try {
        await work(job, signal)
        signal.throwIfAborted()
      } catch (error) {
        if (signal.aborted) return retryAt(Date.now(), 0)
        // The job was deleted with its account.
        if (isOfDeletedAccount(error)) return
        console.error(error)
        const pause = Math.min(FIRST_PAUSE_MS * 4 ** tries, MAX_PAUSE_MS)
        return retryAt(Date.now() + pause, 1)
      }
      await saveState(() => finish.run(kind, account, subject))
      wakeUps.wake(account)
    }

    function start(job: StoredJob): void {
      const stopping = new AbortController()
      const ended = run(job, stopping).finally(() => {
        clearTimeout(trial)
        running.delete(entry)
        checkAllSoon()
      })
      const entry = { job, isOnTrial: job.ends > 0, stopping, ended }
      running.add(entry)
      const trial = entry.isOnTrial
        ? setTimeout(passTrial, TRIAL_MS * TRIAL_GROWTH ** (job.ends - 1), entry)
        : undefined
    }

    function passTrial(entry: RunningJob): void {
      const { account, subject } = entry.job
      void saveWithRetries(() => endTrial.run(kind, account, subject), entry.stopping.signal)
      entry.isOnTrial = false
      checkAllSoon()
    }

    /** Jobs of all kinds may be waiting for the end of a trial. */
    function checkAllSoon(): void {
      for (const checkSoon of checksByKind.values()) checkSoon()
    }

    function dueJobOf(account: AccountId, due: DueTimes): StoredJob | undefined {
      const ofKind = runningOfKind()
      const ofAccount = ofKind.filter((job) => job.account === account)
      const isFull = ofKind.length >= MAX_CONCURRENT && ofAccount.length > 0
      if (isFull || ofAccount.length === MAX_CONCURRENT_PER_ACCOUNT) return undefined
      const isAnyOnTrial = [...running].some(({ isOnTrial }) => isOnTrial)
      return (dueOf.all(kind, account, ...due) as StoredJob[]).find(
        ({ subject, ends }) =>
          !ofAccount.some((job) => job.subject === subject) && !(ends > 0 && isAnyOnTrial),
      )
    }

    /** Accounts take turns, however many jobs each of them has. */
    function nextJob(due: DueTimes): StoredJob | undefined {
      // Going through the accounts is slow if thousands of jobs wait for their next try.
      if (!isAnyDue.get(kind, ...due)) return undefined
      for (const from of [lastAccount, '']) {
        let next = nextAccount.get(kind, from, ...due)
        while (next) {
          const account = idFrom<AccountId>(String(next.account))
          const job = dueJobOf(account, due)
          if (job) {
            lastAccount = account
            return job
          }
          next = nextAccount.get(kind, account, ...due)
        }
      }
    }

    const runningOfKind = () =>
      [...running].map(({ job }) => job).filter((job) => job.kind === kind)

    function startDue(): void {
      const now = Date.now()
      while (runningOfKind().length < MAX_CONCURRENT_ACCOUNTS) {
        const job = nextJob([0, now]) ?? nextJob([now + MAX_WAIT_MS, Number.MAX_SAFE_INTEGER])
        if (!job) break
        start(job)
      }
      const next = nextDue.get(kind, now)
      // Timers only support delays of a few weeks.
      if (next) checkIn(Math.min(Number(next.due) - now, MAX_WAIT_MS))
    }

    function checkIn(milliseconds: number): void {
      clearTimeout(timer)
      if (!isStopped) timer = setTimeout(startDue, Math.max(0, milliseconds))
    }

    // Never run immediately, because the caller may be in the middle of a transaction.
    const checkSoon = () => checkIn(0)
    checksByKind.set(kind, checkSoon)
    checkSoon()
    return (): void => {
      isStopped = true
      clearTimeout(timer)
    }
  }

  async function endAll(matches: (job: Job) => boolean): Promise<void> {
    const matching = [...running].filter(({ job }) => matches(job))
    for (const { stopping } of matching) stopping.abort()
    await Promise.all(matching.map(({ ended }) => ended))
  }

  function giveUp(handlers: LostJobs): void {
    for (const job of lost.all() as Job[]) {
      const { kind, account, subject } = job
      console.error('The server keeps crashing during this job, so it won’t run again:', job)
      handlers[kind]?.(job)
      setState.run('given_up', kind, account, subject)
    }
  }

  return {
    /** Adds a job, or reschedules the existing one of the same kind and subject. */
    add({ kind, account, subject }: Job, waitMs = 0): void {
      save.run(kind, account, subject, Date.now() + waitMs)
      checksByKind.get(kind)?.()
    },

    /**
     * Adds a job unless it already exists or was given up. `add` would restart a job that was given
     * up because it kept crashing the server.
     */
    addNew({ kind, account, subject }: Job, waitMs = 0): void {
      saveNew.run(kind, account, subject, Date.now() + waitMs)
      checksByKind.get(kind)?.()
    },

    endAllOf: (account: AccountId): Promise<void> => endAll((job) => job.account === account),

    start(workers: JobWorkers, lostJobs: LostJobs = {}) {
      giveUp(lostJobs)
      const stops = KINDS.map((kind) => startKind(kind, workers[kind]))
      return {
        async stop(): Promise<void> {
          for (const stop of stops) stop()
          await endAll(() => true)
        },
      }
    },
  }
}
