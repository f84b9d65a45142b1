import type { AccountId } from '@fendles/core/ids/recordId'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import type { ServerContext } from '../context'
import { runPass } from '../librarian/night/pass'
import { startRun } from '../librarian/runs/agentRuns'
import { planShape } from '../librarian/shape/planShape'
import { accountRows } from '../storage/accountRows'
import { sampleModel } from './sampleModel'
import type { SampleFendle } from './sampleTypes'

export async function runSampleLibrarian(
  context: ServerContext,
  account: AccountId,
  library: readonly SampleFendle[],
): Promise<void> {
  const rows = accountRows(context.db, account)
  const model = sampleModel(rows, library)
  const withModel = { ...context, ai: () => model }
  const { signal } = new AbortController()
  // Call `runPass` and `planShape` directly, because jobs would use the server's own model, which
  // may not be set up.
  const start = (kind: string, trigger: string) => startRun(rows, { kind, trigger, summary: {} })
  const night = start(RUN_KINDS.pass, 'night')
  await runPass(withModel, { kind: 'look_through', account, subject: night }, signal)
  const rebuild = start(RUN_KINDS.rebuild, 'person')
  await planShape(withModel, { kind: 'plan_shape', account, subject: rebuild }, signal)
}
