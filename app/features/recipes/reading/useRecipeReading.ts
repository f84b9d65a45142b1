import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openRecipeReadings } from '@fendles/app/base/frame/navigation/openRecipeReadings'
import { useClient } from '@fendles/app/base/library/useClient'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import type { ReadingCall } from '@fendles/app/parts/recipes/shown/readingStatus'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { aiOff } from '@fendles/core/wording/aiOff'
import { asLine } from '@fendles/core/wording/typography'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { type ReadingResult, readRecipeAgain } from './readRecipeAgain'

/** Reads a recipe's source when the person asks for it, and tracks the progress. */
export function useRecipeReading(opened: OpenedRecipe | null) {
  const client = useClient()
  const [call, setCall] = useState<ReadingCall>('idle')

  async function readAgain(): Promise<void> {
    if (!opened || call === 'running') return
    setCall('running')
    const result = await readRecipeAgain(client, opened).catch((error: unknown) => {
      appLog.warn('recipe.read_again', { cause: String(error) })
      return 'failed' as const
    })
    setCall(callOf(result))
    if (result === 'to_choose') await offerChoice(opened)
    else tell(result)
  }

  /** Hides the message about a failed reading, also on other devices. */
  async function hideFailure({ recipe, thing }: OpenedRecipe): Promise<void> {
    setCall('idle')
    const [job] = liveRecordsOf(recipe.state.records, 'source_job')
    if (job) await openRecipeNetwork(client).cancelSourceJob(thing.thingId, job.id)
  }
  return { call, readAgain, hideFailure }
}

const RECEIPTS = {
  done: 'Read again',
  unchanged: 'Nothing new in its source',
  kept: 'The source has less now · recipe not changed',
  kept_version: 'Saved as a new version',
}

function callOf(result: ReadingResult): ReadingCall {
  switch (result) {
    case 'unchanged':
    case 'kept':
    case 'kept_version':
    case 'to_choose':
      return 'done'
    default:
      return result
  }
}

async function offerChoice({ reader, thing, noteId }: OpenedRecipe): Promise<void> {
  const { state } = await reader.view(thing.thingId)
  const [job] = liveRecordsOf(state.records, 'source_job')
  const sourceNoteId = job?.content.itemId ?? noteId
  showMessage({
    kind: 'receipt',
    text: 'Several recipes found in the source',
    action: sourceNoteId && {
      label: 'Review',
      onPress: async () => openRecipeReadings(sourceNoteId),
    },
  })
}

function tell(result: Exclude<ReadingResult, 'to_choose'>): void {
  switch (result) {
    case 'failed':
      // The page shows the failure itself and offers to try again.
      break
    case 'consent':
      showAiOffMessage(aiOff.needs('Reading the recipe'))
      break
    case 'offline':
    case 'not_answering':
    case 'unsent_left':
      showMessage({ kind: 'failure', text: asLine(whyNotSynced(result)) })
      break
    default:
      showMessage({ kind: 'receipt', text: RECEIPTS[result] })
  }
}
