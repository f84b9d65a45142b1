import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readSuggestedFendle } from '@fendles/client/reads/sharing/libraryChanges'
import { decideFendleSuggestion } from '@fendles/client/writes/fendles/decideFendleSuggestion'
import {
  acceptDeletion,
  decideDeletion,
  undoDeletion,
} from '@fendles/client/writes/notes/deletionSuggestions'
import {
  dismissMerge,
  isMergeDone,
  MergeGoneError,
  undoMerge,
} from '@fendles/client/writes/notes/noteMerges'
import { groupBy } from '@fendles/core/values/groupBy'
import { failure } from '@fendles/core/wording/failure'
import { appLog } from '../../base/frame/appLog'
import { showMessage } from '../../base/frame/appMessage'
import { phoneClient } from '../../base/library/phoneClient'
import { applyActs, dismissActs, reopenActs } from '../../parts/librarian/change-sets/applyActs'
import { describeApplyError } from '../../parts/librarian/change-sets/applyOutcome'
import { undoChangeSet } from '../../parts/librarian/change-sets/undoChangeSet'
import { refreshLibrarian } from '../../parts/librarian/librarianReads'
import { agentRunsApi } from '../../parts/librarian/runs/agentRunsApi'
import { createMerger, mergeFailure, undoNoteMerge } from '../../parts/notes/mergeNotes'
import { confirmSharing } from '../../parts/sharing/confirmSharing'
import type { CatchUpCard } from './catchUpCards'
import type { DecisionPorts, Refusals } from './createDecisions'

type Failed = readonly { actionId: string; message: string }[]

const nothingFailed = (): Failed => []

type Work = {
  changeSet(chosen: { changeSetId: string; actionIds: string[] }): Promise<Failed>
  merge(
    proposed: { id: string; title: string } & Pick<MergeOrigin, 'keptId' | 'foldedId'>,
  ): Promise<void>
  deletion(proposed: { suggestionId: string; noteId: DeleteOrigin['noteId'] }): Promise<void>
  fendle(id: string): Promise<void>
  /** Called if the person accepts the suggestion to plan new fendles. */
  rebuild?(): Promise<unknown>
}

type MergeOrigin = Extract<CatchUpCard['origin'], { from: 'merge' }>
type DeleteOrigin = Extract<CatchUpCard['origin'], { from: 'delete' }>

/** Suggestions stored on the server are decided there. All others are written to the local library and then synced. */
export function decisionPorts(): DecisionPorts {
  // Gets the current client for each write, because the library may have been closed and reopened since.
  const write: LibraryClient['write'] = (...change) => phoneClient().write(...change)
  return {
    carryOut: {
      accepted: (cards) => {
        const merge = createMerger()
        return carryOutAll(cards, {
          async changeSet(chosen) {
            const { kind, failed, body } = await applyActs(chosen)
            // Some notes stay where they are.
            if (kind === 'applied' && body) showMessage({ kind: 'failure', text: body })
            return failed
          },
          async merge({ title, ...proposed }) {
            try {
              const question = `Merge into “${title}”`
              // The card doesn't say who can read the merged note, so `merge` asks if that changes for anybody.
              await merge(phoneClient(), { ...proposed, question, shownAccessLine: null })
            } catch (error) {
              // If one of the notes is gone, for example after another merge, there is nothing left to do.
              const isGone = error instanceof MergeGoneError
              if (!isGone || !(await isMergeDone(phoneClient().db, proposed.id))) throw error
            }
          },
          deletion: (proposed) => write(acceptDeletion, proposed),
          async fendle(id) {
            const change = await readSuggestedFendle(phoneClient().db, id)
            await confirmSharing(phoneClient(), { change, confirm: 'Accept' })
            await write(decideFendleSuggestion, id, 'accepted')
          },
          // Starting a plan also marks the suggestion as accepted on the server.
          rebuild: () => agentRunsApi.startRebuild().finally(refreshLibrarian),
        })
      },
      skipped: (cards) =>
        carryOutAll(cards, {
          changeSet: dismissActs,
          merge: ({ id }) => write(dismissMerge, id),
          deletion: ({ suggestionId }) => write(decideDeletion, suggestionId, 'dismissed'),
          fendle: (id) => write(decideFendleSuggestion, id, 'dismissed'),
        }),
    },
    takeBack: {
      accepted: (cards) =>
        carryOutAll(cards, {
          changeSet: async ({ changeSetId, actionIds }) =>
            (await undoChangeSet(changeSetId, { actionIds })).failed,
          merge: ({ id }) => undoNoteMerge(phoneClient(), id),
          deletion: (proposed) => write(undoDeletion, proposed),
          fendle: () => Promise.reject(new Error('A new fendle is deleted from its own page.')),
        }),
      skipped: (cards) =>
        carryOutAll(cards, {
          changeSet: (chosen) => reopenActs(chosen).then(nothingFailed),
          merge: ({ id }) => write(undoMerge, id),
          deletion: ({ suggestionId }) => write(decideDeletion, suggestionId, 'pending'),
          fendle: (id) => write(decideFendleSuggestion, id, 'pending'),
        }),
    },
    tell,
  }
}

/** A failure doesn't stop the other decisions. */
async function carryOutAll(cards: readonly CatchUpCard[], work: Work): Promise<Refusals> {
  const refusals = new Map<string, string>()
  const attempt = async (
    ids: readonly string[],
    run: () => Promise<Failed>,
    wording = describeApplyError,
  ) => {
    try {
      for (const { actionId, message } of await run()) refusals.set(actionId, message)
    } catch (error) {
      appLog.error('catch_up.failed', { count: ids.length, cause: String(error) })
      for (const id of ids) refusals.set(id, wording(error))
    }
  }
  // All cards of a change set are sent in one request. The others, under null, are sent one by one.
  const inSets = groupBy(cards, ({ kind, origin }) => {
    const isInSet = origin.from === 'change_set' && !(kind === 'rebuild' && work.rebuild)
    return isInSet ? origin.changeSetId : null
  })
  const others = inSets.get(null) ?? []
  inSets.delete(null)
  await Promise.all([
    ...[...inSets].map(([changeSetId, ofSet]) => {
      const actionIds = ofSet.map(({ id }) => id)
      return attempt(actionIds, () => work.changeSet({ changeSetId: changeSetId ?? '', actionIds }))
    }),
    (async () => {
      for (const card of others) {
        const wording = card.origin.from === 'merge' ? mergeFailure : undefined
        await attempt([card.id], () => decideOne(card, work).then(nothingFailed), wording)
      }
    })(),
  ])
  return refusals
}

function decideOne({ id, kind, act, origin }: CatchUpCard, work: Work): Promise<unknown> {
  if (kind === 'rebuild' && work.rebuild) return work.rebuild()
  switch (origin.from) {
    case 'merge':
      return work.merge({
        id,
        title: act.facts.name,
        keptId: origin.keptId,
        foldedId: origin.foldedId,
      })
    case 'delete':
      return work.deletion({ suggestionId: id, noteId: origin.noteId })
    default:
      return work.fendle(id)
  }
}

const tell: DecisionPorts['tell'] = ({ verdict, isUndo, refusals, triedCount }) => {
  const [why = '', ...more] = new Set(refusals.values())
  const isOneReason = refusals.size === triedCount && more.length === 0
  const decided = verdict === 'accepted' ? 'accept' : 'skip'
  const still = verdict === 'accepted' ? 'still applied' : 'still skipped'
  const object = refusals.size === triedCount ? 'that' : `${refusals.size} of ${triedCount}`
  const text = isUndo
    ? failure({ verb: 'undo', object, detail: still })
    : failure({ verb: decided, object: `${refusals.size} of ${triedCount}`, detail: 'still here' })
  showMessage({ kind: 'failure', text: isOneReason && why ? why : text })
}
