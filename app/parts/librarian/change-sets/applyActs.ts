import { phoneClient } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { createListeners } from '@fendles/core/values/createListeners'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import type { ChangeSetDetail, FailedAct } from '@fendles/core/wire/librarian'
import { useSyncExternalStore } from 'react'
import { refreshLibrarian } from '../librarianReads'
import { agentRunsApi } from '../runs/agentRunsApi'
import { countAsDecided } from '../suggestions/openChangeSets'
import { type Applying, type ApplyOutcome, outcomeOfError } from './applyOutcome'
import { runChangeSetApply } from './applyRun'
import { cacheChangeSet, changeSetQuery } from './changeSetReads'
import { changeSetsApi } from './changeSetsApi'
import { confirmLosses } from './confirmLosses'

type Chosen = { changeSetId: string; actionIds: readonly string[] }

const applying = new Map<string, Applying>()
const listeners = createListeners()
/** Acts of the same change set are applied by one request at a time. */
const queues = new Map<string, ReturnType<typeof createSerialQueue>>()

/** Continues if the screen is closed. Never rejects: the result describes what happened, in words for the person. */
export function applyActs({ changeSetId, actionIds }: Chosen): Promise<ApplyOutcome> {
  const client = phoneClient()
  countAsDecided(client, { changeSetId, actionIds })
  const enqueue = queues.get(changeSetId) ?? createSerialQueue()
  queues.set(changeSetId, enqueue)
  return enqueue(async () => {
    const reportProgress = (applied: number) =>
      setApplying(changeSetId, { applied, total: actionIds.length })
    reportProgress(0)
    try {
      // Every screen that applies acts has already loaded them.
      const loaded = { ...changeSetQuery(client, changeSetId), staleTime: Number.POSITIVE_INFINITY }
      const { changeSet, actions } = await queryClient.fetchQuery(loaded)
      // A rebuild never changes shared fendles.
      if (changeSet.source !== 'rebuild') {
        await confirmLosses(
          client,
          actions.filter(({ id }) => actionIds.includes(id)),
        )
      }
      return await runChangeSetApply(
        {
          async apply(ids) {
            const answer = await changeSetsApi.apply(changeSetId, ids)
            // Makes the new run appear immediately wherever runs are shown.
            if (answer.status === 'running') void refreshLibrarian()
            return answer
          },
          readChangeSet: () => changeSetsApi.read(changeSetId),
          readRun: agentRunsApi.read,
          onProgress: reportProgress,
        },
        actionIds,
      )
    } catch (error) {
      return outcomeOfError(error, { applied: 0, notApplied: actionIds })
    } finally {
      await refreshLibrarian()
      setApplying(changeSetId, null)
    }
  })
}

export function useApplying(changeSetId: string | null): Applying | null {
  return useSyncExternalStore(listeners.subscribe, () => applying.get(changeSetId ?? '') ?? null)
}

function setApplying(changeSetId: string, progress: Applying | null): void {
  if (progress) applying.set(changeSetId, progress)
  else applying.delete(changeSetId)
  listeners.tell()
}

/**
 * Skips acts. The server won't suggest them again by itself. Returns those of `actionIds` that had already been
 * applied, for example on another device.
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

/** Makes skipped acts available for a decision again. */
export async function reopenActs({ changeSetId, actionIds }: Chosen): Promise<void> {
  await decide(changeSetsApi.reopen, changeSetId, actionIds)
}

async function decide(
  send: typeof changeSetsApi.dismiss,
  changeSetId: string,
  actionIds: readonly string[] | undefined,
): Promise<ChangeSetDetail> {
  const client = phoneClient()
  try {
    const detail = await send(changeSetId, actionIds)
    cacheChangeSet(client, detail)
    return detail
  } finally {
    await refreshLibrarian()
  }
}
