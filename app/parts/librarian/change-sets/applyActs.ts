import { phoneClient } from '@fendles/app/base/library/phoneClient'
import { createListeners } from '@fendles/core/values/createListeners'
import { createTurns } from '@fendles/core/values/createTurns'
import type { ChangeSetDetail, FailedAct } from '@fendles/core/wire/librarian'
import { useSyncExternalStore } from 'react'
import { refreshLibrarian } from '../librarianReads'
import { agentRunsApi } from '../runs/agentRunsApi'
import { countAsDecided } from '../suggestions/openChangeSets'
import { type Applying, type ApplyOutcome, applyTransportError } from './applyOutcome'
import { runChangeSetApply } from './applyRun'
import { keepChangeSet } from './changeSetReads'
import { changeSetsApi } from './changeSetsApi'

type Chosen = { changeSetId: string; actionIds: readonly string[] }

const applying = new Map<string, Applying>()
const listeners = createListeners()
/** Acts of one set are sent one after the other: two at once could be taken for the same. */
const turnsOf = new Map<string, ReturnType<typeof createTurns>>()

/**
 * Has the server do what the person took. It goes on when its screen closes, and never fails: the
 * outcome says how it went, in words for the person.
 */
export function applyActs({ changeSetId, actionIds }: Chosen): Promise<ApplyOutcome> {
  countAsDecided(phoneClient(), { changeSetId, actionIds })
  const turns = turnsOf.get(changeSetId) ?? createTurns()
  turnsOf.set(changeSetId, turns)
  return turns(async () => {
    const tell = (applied: number) => setApplying(changeSetId, { applied, total: actionIds.length })
    tell(0)
    try {
      return await runChangeSetApply(
        {
          async apply(ids) {
            const answer = await changeSetsApi.apply(changeSetId, ids)
            // Whoever shows runs sees this one from its start.
            if (answer.status === 'running') void refreshLibrarian()
            return answer
          },
          readChangeSet: () => changeSetsApi.read(changeSetId),
          readRun: agentRunsApi.read,
          onProgress: tell,
        },
        actionIds,
      )
    } catch (error) {
      return applyTransportError(error, { applied: 0, notApplied: actionIds })
    } finally {
      await refreshLibrarian()
      setApplying(changeSetId, null)
    }
  })
}

/** Null while nothing of the set is being done. */
export function useApplying(changeSetId: string | null): Applying | null {
  return useSyncExternalStore(listeners.subscribe, () => applying.get(changeSetId ?? '') ?? null)
}

function setApplying(changeSetId: string, now: Applying | null): void {
  if (now) applying.set(changeSetId, now)
  else applying.delete(changeSetId)
  listeners.tell()
}

/**
 * Leaves acts as they are. The server doesn't propose them again by itself. Gives those that were done
 * before it heard of this, as by another device.
 */
export async function dismissActs(
  chosen: Partial<Chosen> & Pick<Chosen, 'changeSetId'>,
): Promise<FailedAct[]> {
  const { changeSetId, actionIds } = chosen
  countAsDecided(phoneClient(), chosen)
  const { actions } = await decide(changeSetsApi.dismiss, changeSetId, actionIds)
  const wanted = new Set(actionIds)
  return actions
    .filter(({ id, status }) => status === 'applied' && wanted.has(id))
    .map(({ id }) => ({ actionId: id, message: 'This was accepted already.' }))
}

/** Proposes again what was dismissed. */
export async function reopenActs({ changeSetId, actionIds }: Chosen): Promise<void> {
  await decide(changeSetsApi.reopen, changeSetId, actionIds)
}

async function decide(
  ask: typeof changeSetsApi.dismiss,
  changeSetId: string,
  actionIds: readonly string[] | undefined,
): Promise<ChangeSetDetail> {
  const client = phoneClient()
  try {
    const detail = await ask(changeSetId, actionIds)
    keepChangeSet(client, detail)
    return detail
  } finally {
    await refreshLibrarian()
  }
}
