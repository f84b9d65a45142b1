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

/** Work that the server does by itself, after it has answered. */
export type Job = {
  kind: (typeof KINDS)[number]
  account: AccountId
  /** What it is about: a note, a file, a recording, a run, or the account itself. */
  subject: string
}

type Worker = (job: Job, stopped: AbortSignal) => Promise<void>

export type JobWorkers = Record<Job['kind'], Worker>

export type Jobs = ReturnType<typeof createJobs>

/** What becomes of jobs that failed for good, where somebody waits for them. */
type LostJobs = Partial<Record<Job['kind'], (job: Job) => void>>

/** Of each kind, so that none waits for the slow work of another. */
const AT_ONCE = 12
/** Of each kind and person, so that nobody waits for the slow work of somebody else. */
const EACH_AT_ONCE = 4
/** A job in which the server ended so often was hardly there by chance. */
const MAX_CRASHES = 2
const FIRST_PAUSE_MS = 1000
const MAX_PAUSE_MS = 3600_000
/** What is due later still comes from before somebody put the clock back, and is due now. */
const MAX_WAIT_MS = 2 * DAY_MS

type StoredJob = Job & { tries: number; ends: number }

/** The first and the last one. */
type DueTimes = [from: number, to: number]

type RunningJob = { job: StoredJob; stopping: AbortController; ended: Promise<void> }

/**
 * Writes what becomes of a job. On a full disk, say, it waits until there is room: a failure would
 * end the server, and with it all that people do on it.
 */
async function saveAfterAll(write: () => void, stopped: AbortSignal): Promise<void> {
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

/** Remembers jobs until they are done, whatever happens to the server in between. */
export function createJobs(db: Database, wakeUps: WakeUps) {
  db.exec(Sql`
    DROP INDEX IF EXISTS jobs_due;
    CREATE TABLE IF NOT EXISTS jobs (
      kind TEXT NOT NULL, account TEXT NOT NULL, subject TEXT NOT NULL, due INTEGER NOT NULL,
      tries INTEGER NOT NULL, state TEXT NOT NULL, ends INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (kind, account, subject)
    ) STRICT, WITHOUT ROWID`)
  if (!db.prepare(Sql`SELECT 1 FROM pragma_table_info('jobs') WHERE name = 'ends'`).get()) {
    db.exec(Sql`ALTER TABLE jobs ADD COLUMN ends INTEGER NOT NULL DEFAULT 0`)
  }
  // A server that stops in peace leaves no job running.
  db.exec(Sql`
    CREATE INDEX IF NOT EXISTS jobs_of_kind_due ON jobs (kind, state, due);
    CREATE INDEX IF NOT EXISTS jobs_of_person_due ON jobs (kind, state, account, due);
    UPDATE jobs SET ends = ends + 1, state = iif(ends + 1 < ${MAX_CRASHES}, 'waiting', 'lost')
      WHERE state = 'running'`)
  const insert = Sql`INSERT INTO jobs (kind, account, subject, due, tries, state)
    VALUES (?, ?, ?, ?, 0, 'waiting') ON CONFLICT`
  // Asked for again while it runs, a job runs once more: it may have passed over what is new.
  const save = db.prepare(
    Sql`${insert} DO UPDATE SET due = excluded.due, tries = 0, state = 'waiting'`,
  )
  const saveNew = db.prepare(Sql`${insert} DO NOTHING`)
  const nextAccount = db.prepare(Sql`SELECT account FROM jobs
    WHERE kind = ? AND state = 'waiting' AND account > ? AND due BETWEEN ? AND ?
    ORDER BY account LIMIT 1`)
  const dueOf = db.prepare(Sql`SELECT kind, account, subject, tries, ends FROM jobs
    WHERE kind = ? AND state = 'waiting' AND account = ? AND due BETWEEN ? AND ?
    ORDER BY due LIMIT ${EACH_AT_ONCE + 1}`)
  const nextDue = db.prepare(Sql`SELECT due FROM jobs
    WHERE kind = ? AND state = 'waiting' AND due > ? ORDER BY due LIMIT 1`)
  const lost = db.prepare(Sql`SELECT kind, account, subject FROM jobs WHERE state = 'lost'`)
  const one = Sql`kind = ? AND account = ? AND subject = ?`
  const setState = db.prepare(Sql`UPDATE jobs SET state = ? WHERE ${one}`)
  const finish = db.prepare(Sql`DELETE FROM jobs WHERE ${one} AND state = 'running'`)
  const postpone = db.prepare(Sql`UPDATE jobs SET state = 'waiting', due = ?, tries = tries + ?
    WHERE ${one} AND state = 'running'`)

  const looks = new Map<Job['kind'], () => void>()
  const running = new Set<RunningJob>()

  /** Does the jobs of one kind. */
  function startKind(kind: Job['kind'], work: Worker) {
    let isStopped = false
    let timer: ReturnType<typeof setTimeout> | undefined
    let lastAccount = ''

    async function run(job: StoredJob, { signal }: AbortController): Promise<void> {
      const { account, subject, tries } = job
      const save = (write: () => void) => saveAfterAll(write, signal)
      const goOnAt = (due: number, newTries: number) =>
        save(() => postpone.run(due, newTries, kind, account, subject))
      await save(() => setState.run('running', kind, account, subject))
      try {
        await work(job, signal)
        signal.throwIfAborted()
      } catch (error) {
        if (signal.aborted) return goOnAt(Date.now(), 0)
        // It goes with the account.
        if (isOfDeletedAccount(error)) return
        console.error(error)
        const pause = Math.min(FIRST_PAUSE_MS * 4 ** tries, MAX_PAUSE_MS)
        return goOnAt(Date.now() + pause, 1)
      }
      await save(() => finish.run(kind, account, subject))
      wakeUps.wake(account)
    }

    function start(job: StoredJob): void {
      const stopping = new AbortController()
      const ended = run(job, stopping).finally(() => {
        running.delete(entry)
        // Perhaps a job of another kind waited for this one.
        for (const look of looks.values()) look()
      })
      const entry = { job, stopping, ended }
      running.add(entry)
    }

    function dueJobOf(account: AccountId, due: DueTimes): StoredJob | undefined {
      const others = [...running].map(({ job }) => job)
      const own = others.filter((job) => job.kind === kind && job.account === account)
      if (own.length === EACH_AT_ONCE) return undefined
      // One after the other, the next end of the server shows which of them it was.
      const isSuspectRunning = others.some(({ ends }) => ends > 0)
      return (dueOf.all(kind, account, ...due) as StoredJob[]).find(
        ({ subject, ends }) =>
          !own.some((job) => job.subject === subject) && !(ends > 0 && isSuspectRunning),
      )
    }

    /** People take turns, however much one of them has to do. */
    function nextJob(due: DueTimes): StoredJob | undefined {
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

    const isFull = () => [...running].filter(({ job }) => job.kind === kind).length === AT_ONCE

    /** Nearly always there is none, and to know that is quick. */
    function jobFromLater(latest: number): StoredJob | undefined {
      const isAny = nextDue.get(kind, latest) !== undefined
      return isAny ? nextJob([latest, Number.MAX_SAFE_INTEGER]) : undefined
    }

    function startDue(): void {
      const now = Date.now()
      while (!isFull()) {
        const job = nextJob([0, now]) ?? jobFromLater(now + MAX_WAIT_MS)
        if (!job) break
        start(job)
      }
      const next = nextDue.get(kind, now)
      // Timers take no more than some weeks.
      if (next) lookIn(Math.min(Number(next.due) - now, MAX_WAIT_MS))
    }

    function lookIn(milliseconds: number): void {
      clearTimeout(timer)
      if (!isStopped) timer = setTimeout(startDue, Math.max(0, milliseconds))
    }

    // Never at once: whoever adds a job may be in the middle of a transaction.
    const look = () => lookIn(0)
    looks.set(kind, look)
    look()
    return (): void => {
      isStopped = true
      clearTimeout(timer)
    }
  }

  async function endAll(isMeant: (job: Job) => boolean): Promise<void> {
    const meant = [...running].filter(({ job }) => isMeant(job))
    for (const { stopping } of meant) stopping.abort()
    await Promise.all(meant.map(({ ended }) => ended))
  }

  function giveUp(kinds: LostJobs): void {
    for (const job of lost.all() as Job[]) {
      const { kind, account, subject } = job
      console.error(`The server ended ${MAX_CRASHES} times in a job, which is given up:`, job)
      kinds[kind]?.(job)
      setState.run('given_up', kind, account, subject)
    }
  }

  return {
    /** There is at most one of a kind about a subject. It may wait for a while first. */
    add({ kind, account, subject }: Job, waitMs = 0): void {
      save.run(kind, account, subject, Date.now() + waitMs)
      looks.get(kind)?.()
    },

    /** For what is looked for at each start: does nothing about a job that was given up. */
    addNew({ kind, account, subject }: Job, waitMs = 0): void {
      saveNew.run(kind, account, subject, Date.now() + waitMs)
      looks.get(kind)?.()
    },

    /** Resolves once nothing runs any more for an account. */
    endAllOf: (account: AccountId): Promise<void> => endAll((job) => job.account === account),

    /** Takes up what is waiting, also from an earlier run of the server. */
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
