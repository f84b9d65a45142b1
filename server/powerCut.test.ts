import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { pushResponseSchema } from '@fendles/core/wire/push'
import { expect, test } from 'vitest'
import { openContext } from './context'
import { openAccount } from './people/accounts'
import { readSettings } from './settings'
import { accountRows } from './storage/accountRows'
import { startServerProcess } from './trust/testServerProcess'

const LINES = 60

test('applies every change exactly once, even if the server is killed midway', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'fendles-killed-'))
  const { userId, token, inboxId } = await signUp(dataFolder)
  const noteId = newId()
  const texts = ['Log']
  for (let line = 1; line <= LINES; line++) texts.push(`${texts.at(-1)}\n\nLine ${line}`)
  const ops = texts.flatMap((content, index) => {
    const base = index === 0 ? { source: 'text' } : { contentBase: texts[index - 1] }
    return [
      upsert('item', noteId, { content, ...base }),
      // The note counts how often it was filed, so a repeated change would be noticed.
      upsert('item_category', noteId, { categoryId: inboxId }),
    ]
  })
  let answered = 0
  for (const killAfterMs of [1, 6, null]) {
    const { url, kill } = await startServerProcess(dataFolder)
    for (let batch = 1; answered < ops.length; batch++) {
      if (batch === 3 && killAfterMs !== null) setTimeout(kill, killAfterMs)
      const sent = ops.slice(answered, answered + 9)
      const results = await push({ url, token, ops: sent }).catch(() => null)
      if (!results) break
      expect(results).toEqual(sent.map(() => 'applied'))
      answered += sent.length
    }
    await kill()
  }
  expect(answered).toBe(ops.length)

  const { db } = openContext({ ...readSettings({}), dataFolder })
  expect(accountRows(db, userId).find(notes, noteId)).toMatchObject({
    content: texts.at(-1),
    membership_revision: texts.length,
  })
  db.close()
  await rm(dataFolder, { recursive: true })
})

async function signUp(dataFolder: string) {
  const context = openContext({ ...readSettings({}), dataFolder })
  const person = { email: 'anna@example.test', name: 'Anna', passwordHash: null }
  const { userId } = openAccount(context, person)
  const sessionToken = await context.sessions.token(context.sessions.start(userId))
  const [inbox] = accountRows(context.db, userId).where(fendles, Sql`TRUE`)
  context.db.close()
  return { userId, token: sessionToken?.token, inboxId: inbox?.id }
}

function upsert(entity: string, entityId: string, payload: object) {
  const clientUpdatedAt = new Date().toISOString()
  return { opId: newId(), entity, entityId, op: 'upsert', clientUpdatedAt, payload }
}

async function push({ url, token, ops }: { url: string; token?: string; ops: object[] }) {
  const answer = await fetch(url + paths.sync.push, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: JSON.stringify({ ops }),
  })
  return pushResponseSchema.parse(await answer.json()).results.map(({ result }) => result)
}
