import { appendFileSync } from 'node:fs'
import { test } from 'vitest'
import { openTestLibrary, TEST_USER } from '../database/testLibrary'
import { addRows, fendleRow, noteRow, filingRow } from '../database/testRows'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { runWrite, type Write } from '../writes/runWrite'
import { changeFendlesOfNotes } from '../writes/notes/fileNotes'
import { undoFendleChanges } from '../writes/notes/undoFendleMove'
import { setNotesArchived, undoStatusChanges } from '../writes/notes/setNotesStatus'
import { newId } from '@fendles/core/ids/recordId'

test('speed', async () => {
  const db = await openTestLibrary()
  const spent = new Map<string, [number, number]>()
  const wt = db.writeTransaction.bind(db)
  db.writeTransaction = ((work: any) => wt((tx: any) => work(new Proxy(tx, { get(t: any, k: any) {
    const f = t[k]
    if (typeof f !== 'function') return f
    return async (sql: any, ...rest: any[]) => { const s = performance.now(); const r = await f.call(t, sql, ...rest); const e = spent.get(String(sql).slice(0, 110)) ?? [0, 0]; spent.set(String(sql).slice(0, 110), [e[0] + performance.now() - s, e[1] + 1]); return r }
  } })))) as any
  const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
    runWrite(db, change, args, { userId: TEST_USER })
  const [a, b] = [newId(), newId()]
  await addRows(db, fendles, [fendleRow({ id: a, name: 'A' }), fendleRow({ id: b, name: 'B' })])
  const ids = Array.from({ length: 2000 }, () => newId())
  await addRows(db, notes, ids.map((id) => noteRow({ id })))
  await addRows(db, noteFilings, ids.map((id) => filingRow(id, a)))
  await db.execute('DELETE FROM ps_crud')
  const timed = async <T>(name: string, work: () => Promise<T>) => {
    const s = performance.now(); const r = await work(); appendFileSync('/tmp/second17/speed.txt', name + ' ' + Math.round(performance.now() - s) + '\n'); return r
  }
  const steps = [0].map((s) => ids.slice(s, s + 2000))
  const done = []
  for (const step of steps) done.push(await timed('archive', () => write(setNotesArchived, step, true)))
  for (const changes of done) await timed('undo archive', () => write(undoStatusChanges, { changes, changedTo: 'archived' as const }))
  await db.execute('DELETE FROM ps_crud')
  const filed = []
  for (const step of steps) filed.push(await timed('file', () => write(changeFendlesOfNotes, { noteIds: step, added: [b], removed: [] })))
  for (const changes of filed) await timed('undo file', () => write(undoFendleChanges, changes))
  appendFileSync('/tmp/second17/speed.txt', [...spent].sort((x, y) => y[1][0] - x[1][0]).slice(0, 14).map(([q, [ms, n]]) => Math.round(ms) + 'ms x' + n + ' ' + q.replace(/\s+/g, ' ')).join('\n') + '\n')
  await db.close()
}, 600000)
