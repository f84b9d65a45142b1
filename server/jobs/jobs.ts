import type { DatabaseSync } from 'node:sqlite'
import type { WakeUps } from '../sync/wakeUps'

const KINDS = ['file_notes', 'read_note', 'read_file', 'transcribe', 'embed_note'] as const

/** Work that the server does by itself, after it has answered. */
export type Job = {
  kind: (typeof KINDS)[number]
  account: string
  /** What it is about: a note, a file, a recording, or the account itself. */
  subject: string
}

type Worker = (job: Job, stopped: AbortSignal) => Promise<void>

export type JobWorkers = Record<Job['kind'], Worker>

export type Jobs = ReturnType<typeof createJobs>

/** Of each kind, so that none waits for the slow work of another. */
const AT_ONCE = 4
const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 3600_000

type StoredJob = Job & { due: number; tries: number }

/** Remembers jobs until they are done, whatever happens to the server in between. */
export function createJobs(db: DatabaseSync, wakeUps: WakeUps) {
  db.exec(`
    DROP INDEX IF EXISTS jobs_due;
    CREATE TABLE IF NOT EXISTS jobs (
      kind TEXT NOT NULL, account TEXT NOT NULL, subject TEXT NOT NULL, due INTEGER NOT NULL,
      tries INTEGER NOT NULL, state TEXT NOT NULL, PRIMARY KEY (kind, account, subject)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS jobs_of_kind_due ON jobs (kind, state, due);
    UPDATE jobs SET state = 'waiting'`)
  // Asked for again while it runs, a job runs once more: it may have passed over what is new.
  const save = db.prepare(`INSERT INTO jobs VALUES (?, ?, ?, ?, 0, 'waiting')
    ON CONFLICT DO UPDATE SET due = excluded.due, tries = 0, state = 'waiting'`)
  const due = db.prepare(`SELECT kind, account, subject, due, tries FROM jobs
    WHERE state = 'waiting' AND kind = ? ORDER BY due LIMIT ${2 * AT_ONCE}`)
  const one = 'kind = ? AND account = ? AND subject = ?'
  const begin = db.prepare(`UPDATE jobs SET state = 'running' WHERE ${one}`)
  const finish = db.prepare(`DELETE FROM jobs WHERE ${one} AND state = 'running'`)
  const postpone = db.prepare(`UPDATE jobs SET state = 'waiting', due = ?, tries = tries + 1
    WHERE ${one} AND state = 'running'`)

  const looks = new Map<Job['kind'], () => void>()

  /** Does the jobs of one kind. */
  function startKind(kind: Job['kind'], work: Worker) {
    const running = new Map<string, Promise<void>>()
    const stopping = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined

    async function run(job: StoredJob): Promise<void> {
      const { account, subject, tries } = job
      begin.run(kind, account, subject)
      try {
        await work(job, stopping.signal)
        if (stopping.signal.aborted) return
        finish.run(kind, account, subject)
        wakeUps.wake(account)
      } catch (error) {
        if (stopping.signal.aborted) return
        console.error(error)
        const pause = Math.min(FIRST_PAUSE_MS * 4 ** tries, LONGEST_PAUSE_MS)
        postpone.run(Date.now() + pause, kind, account, subject)
      }
    }

    function startDue(): void {
      const jobs = due.all(kind) as StoredJob[]
      const idle = jobs.filter((job) => !running.has(keyOf(job)))
      for (const job of idle) {
        if (running.size === AT_ONCE || job.due > Date.now()) break
        const key = keyOf(job)
        const ended = run(job).finally(() => {
          running.delete(key)
          look()
        })
        running.set(key, ended)
      }
      const [next] = idle.filter((job) => !running.has(keyOf(job)))
      if (next && running.size < AT_ONCE) lookIn(next.due - Date.now())
    }

    function lookIn(milliseconds: number): void {
      clearTimeout(timer)
      if (stopping.signal.aborted) return
      timer = setTimeout(startDue, Math.max(0, milliseconds))
    }

    // Never at once: whoever adds a job may be in the middle of a transaction.
    const look = () => lookIn(0)
    looks.set(kind, look)
    look()
    return async (): Promise<void> => {
      stopping.abort()
      clearTimeout(timer)
      await Promise.all(running.values())
    }
  }

  return {
    /** There is at most one of a kind about a subject. */
    add({ kind, account, subject }: Job): void {
      save.run(kind, account, subject, Date.now())
      looks.get(kind)?.()
    },

    /** Takes up what is waiting, also from an earlier run of the server. */
    start(workers: JobWorkers) {
      const stops = KINDS.map((kind) => startKind(kind, workers[kind]))
      return {
        async stop(): Promise<void> {
          await Promise.all(stops.map((stop) => stop()))
        },
      }
    },
  }
}

function keyOf({ account, subject }: Job): string {
  return `${account}/${subject}`
}
