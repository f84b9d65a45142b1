import { DatabaseSync } from 'node:sqlite'
import { afterEach, expect, test, vi } from 'vitest'
import { createWakeUps } from '../sync/wakeUps'
import { createJobs, type Job, type JobWorkers } from './jobs'

const job = (subject: string): Job => ({ kind: 'file_notes', account: 'anna', subject })
const open = (db: DatabaseSync) => createJobs(db, createWakeUps())
const subjects = (db: DatabaseSync) => db.prepare('SELECT subject FROM jobs').all()

const nothing = async () => {}
const others = { read_note: nothing, read_file: nothing, transcribe: nothing, embed_note: nothing }

afterEach(() => vi.restoreAllMocks())

test('a job that the server was stopped in is done by the next one', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  jobs.add(job('note'))
  const begun = vi.fn()
  const untilStopped: JobWorkers['file_notes'] = (_job, stopped) =>
    new Promise((_, reject) => {
      begun()
      stopped.addEventListener('abort', reject)
    })
  const working = jobs.start({ ...others, file_notes: untilStopped })
  await expect.poll(() => begun.mock.calls.length).toBe(1)
  await working.stop()

  const done = vi.fn(async () => {})
  const next = open(db).start({ ...others, file_notes: done })
  await expect.poll(() => subjects(db)).toEqual([])
  expect(done).toHaveBeenCalledOnce()
  await next.stop()
})

test('a job that is asked for again while it runs is done once more, after itself', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const steps: string[] = []
  const working = jobs.start({
    ...others,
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

test('a job that fails is tried again later, and holds up no other one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const tries: string[] = []
  const working = jobs.start({
    ...others,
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

test('slow work of one kind holds up no other kind', async () => {
  const db = new DatabaseSync(':memory:')
  const jobs = open(db)
  const filed = vi.fn(async () => {})
  const slow: JobWorkers['read_note'] = (_job, stopped) =>
    new Promise((resolve) => stopped.addEventListener('abort', () => resolve()))
  const working = jobs.start({ ...others, file_notes: filed, read_note: slow })
  for (const subject of 'abcdefgh') jobs.add({ ...job(subject), kind: 'read_note' })
  jobs.add(job('note'))
  await expect.poll(() => filed.mock.calls.length).toBe(1)
  await working.stop()
})
