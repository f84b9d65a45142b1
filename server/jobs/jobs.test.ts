import { DatabaseSync } from 'node:sqlite'
import { DAY_MS } from '@fendles/core/dates/zones'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, expect, test, vi } from 'vitest'
import type { Database } from '../storage/database'
import { createWakeUps } from '../sync/wakeUps'
import { createJobs, type Job, type JobWorkers } from './jobs'

const job = (subject: string): Job => ({ kind: 'file_notes', account: idFrom('anna'), subject })
const open = (db: Database) => createJobs(db, createWakeUps())
const subjects = (db: Database) => db.prepare(Sql`SELECT subject FROM jobs`).all()

const nothing = async () => {}
const otherWorkers = {
  read_note: nothing,
  read_again: nothing,
  read_older: nothing,
  import_notes: nothing,
  read_file: nothing,
  read_recipes: nothing,
  read_recipe: nothing,
  transcribe: nothing,
  embed_note: nothing,
  change_library: nothing,
  look_through: nothing,
  plan_shape: nothing,
  wait_for_night: nothing,
}

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('finishes a job after the server was restarted', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  jobs.add(job('note'))
  const begun = vi.fn()
  const untilStopped: JobWorkers['file_notes'] = (_job, stopped) =>
    new Promise((_, reject) => {
      begun()
      stopped.addEventListener('abort', reject)
    })
  const working = jobs.start({ ...otherWorkers, file_notes: untilStopped })
  await expect.poll(() => begun.mock.calls.length).toBe(1)
  await working.stop()

  const done = vi.fn(async () => {})
  const next = open(db).start({ ...otherWorkers, file_notes: done })
  await expect.poll(() => subjects(db)).toEqual([])
  expect(done).toHaveBeenCalledOnce()
  await next.stop()
})

test('runs a job again if it was requested while running', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const steps: string[] = []
  const working = jobs.start({
    ...otherWorkers,
    async file_notes() {
      steps.push('begins')
      if (steps.length === 1) for (const _ of 'ab') jobs.add(job('note'))
      await new Promise((resolve) => setTimeout(resolve, 20))
      steps.push('ends')
    },
  })
  jobs.add(job('note'))
  await expect.poll(() => subjects(db)).toEqual([])
  expect(steps).toEqual(['begins', 'ends', 'begins', 'ends'])
  await working.stop()
})

test('retries a failed job later without blocking others', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const tries: string[] = []
  const working = jobs.start({
    ...otherWorkers,
    async file_notes({ subject }) {
      tries.push(subject)
      if (subject === 'bad' && tries.length < 7) throw new Error('Not yet')
    },
  })
  for (const subject of ['bad', 'a', 'b', 'c', 'd', 'e']) jobs.add(job(subject))
  await expect.poll(() => subjects(db)).toEqual([])
  expect(tries.at(-1)).toBe('bad')
  expect(tries.toSorted()).toEqual(['a', 'b', 'bad', 'bad', 'c', 'd', 'e'])
  await working.stop()
})

test('runs a job that was scheduled before the clock was set back', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const clockSetBackBy = 365 * DAY_MS
  jobs.add(job('note'), clockSetBackBy)
  const working = jobs.start({ ...otherWorkers, file_notes: nothing })
  await expect.poll(() => subjects(db)).toEqual([])
  await working.stop()
})

test('doesn’t repeat a job that ended while the disk was full', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const done = vi.fn(async () => db.exec('PRAGMA query_only = ON'))
  const working = jobs.start({ ...otherWorkers, file_notes: done })
  jobs.add(job('note'))
  await expect.poll(() => vi.mocked(console.error).mock.calls.length).toBe(1)
  db.exec('PRAGMA query_only = OFF')
  await expect.poll(() => subjects(db), { timeout: 5000 }).toEqual([])
  expect(done).toHaveBeenCalledOnce()
  await working.stop()
})

test('slow jobs of one kind don’t block other kinds', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const filed = vi.fn(async () => {})
  const slow: JobWorkers['read_note'] = (_job, stopped) =>
    new Promise((resolve) => stopped.addEventListener('abort', () => resolve()))
  const working = jobs.start({ ...otherWorkers, file_notes: filed, read_note: slow })
  for (const subject of 'abcdefgh') jobs.add({ ...job(subject), kind: 'read_note' })
  jobs.add(job('note'))
  await expect.poll(() => filed.mock.calls.length).toBe(1)
  await working.stop()
})

test('slow jobs of one person don’t block those of others', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const begun: string[] = []
  const stoppedJobs: string[] = []
  const working = jobs.start({
    ...otherWorkers,
    file_notes: nothing,
    read_note: async ({ account }, stopped) => {
      begun.push(account)
      await new Promise((resolve) => stopped.addEventListener('abort', resolve))
      stoppedJobs.push(account)
    },
  })
  for (const account of ['anna', 'ben', 'cem'].map(idFrom<AccountId>)) {
    for (let note = 0; note < 40; note++) {
      jobs.add({ kind: 'read_note', account, subject: `${note}` })
    }
  }
  await expect.poll(() => begun.length).toBe(12)
  jobs.add({ kind: 'read_note', account: idFrom('eva'), subject: 'note' })
  await expect.poll(() => begun).toContain('eva')
  expect(begun.filter((account) => account === 'anna')).toHaveLength(4)

  // When an account is deleted, its jobs stop.
  db.exec("DELETE FROM jobs WHERE account = 'anna'")
  await jobs.endAllOf(idFrom('anna'))
  expect(stoppedJobs).toEqual(Array(4).fill('anna'))
  await expect.poll(() => db.prepare("SELECT 1 FROM jobs WHERE account = 'anna'").all()).toEqual([])
  await working.stop()
})

test('after a crash, a long job holds up other interrupted jobs only briefly, and isn’t blamed for the next crash', async () => {
  vi.useFakeTimers()
  const db = new DatabaseSync(':memory:')
  for (const subject of ['long', 'short']) open(db).add(job(subject))
  db.exec(`UPDATE jobs SET state = 'running'`)
  const done: string[] = []
  const workers: JobWorkers = {
    ...otherWorkers,
    file_notes: async ({ subject }) => {
      if (subject === 'long') await new Promise(() => {})
      done.push(subject)
    },
  }
  open(db).start(workers)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(done).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(done).toEqual(['short'])

  const giveUp = vi.fn()
  open(db).start(workers, { file_notes: giveUp })
  expect(giveUp).not.toHaveBeenCalled()
})

test('gives up on a job that has crashed the server twice, but runs the others', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const db = new DatabaseSync(':memory:')
  const giveUp = vi.fn()
  const done: string[] = []
  async function startAndCrash(): Promise<void> {
    let isOver = false
    let end = () => {}
    const ended = new Promise<void>((resolve) => {
      end = resolve
    })
    open(db).start(
      {
        ...otherWorkers,
        async file_notes({ subject }) {
          // Each job takes a while, so that others are still running when the server crashes.
          await new Promise((resolve) => setTimeout(resolve, 20))
          if (subject === 'bad') end()
          if (subject === 'bad' || isOver) await new Promise(() => {})
          done.push(subject)
        },
      },
      { file_notes: giveUp },
    )
    await ended
    isOver = true
  }
  const subjects = ['a', 'bad', 'b', 'c']
  for (const subject of subjects) open(db).add(job(subject))
  await startAndCrash()
  await startAndCrash()
  const jobs = open(db)
  const working = jobs.start(
    { ...otherWorkers, file_notes: async ({ subject }) => void done.push(subject) },
    { file_notes: giveUp },
  )
  await expect.poll(() => [...new Set(done)].sort()).toEqual(['a', 'b', 'c'])
  expect(giveUp.mock.calls).toMatchObject([[{ subject: 'bad' }]])

  jobs.addNew(job('bad'))
  jobs.add(job('d'))
  await expect.poll(() => done).toContain('d')
  expect(done).not.toContain('bad')
  // If a person asks for the job again, it gets another chance.
  jobs.add(job('bad'))
  await expect.poll(() => done).toContain('bad')
  await working.stop()
})
