import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readSuggestedFendle } from '@fendles/client/reads/sharing/libraryChanges'
import { decideFendleSuggestion } from '@fendles/client/writes/fendles/decideFendleSuggestion'
import {
  acceptDeletion,
  decideDeletion,
  undoDeletion,
} from '@fendles/client/writes/notes/noteDeletions'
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
import { mergeFailure, mergeNotes, partNotes } from '../../parts/notes/mergeNotes'
import { agreeToShow } from '../../parts/sharing/agreeToShow'
import type { CatchUpCard } from './catchUpCards'
import type { DecisionPorts, Refusals } from './createDecisions'

type Failed = readonly { actionId: string; message: string }[]

const nothingFailed = (): Failed => []

type Work = {
  /** All cards of one change set go in one request. */
  changeSet(chosen: { changeSetId: string; actionIds: string[] }): Promise<Failed>
  merge(
    proposed: { id: string; title: string } & Pick<MergeOrigin, 'keptId' | 'foldedId'>,
  ): Promise<void>
  deletion(proposed: { suggestionId: string; noteId: DeleteOrigin['noteId'] }): Promise<void>
  fendle(id: string): Promise<void>
  /** Only where the proposal to plan new fendles is accepted. */
  rebuild?(): Promise<unknown>
}

type MergeOrigin = Extract<CatchUpCard['origin'], { from: 'merge' }>
type DeleteOrigin = Extract<CatchUpCard['origin'], { from: 'delete' }>

/** Changes on the server go there; the rest is written here, and follows with the library. */
export function decisionPorts(): DecisionPorts {
  // Another window may have had the library meanwhile, and each opening has a client of its own.
  const write: LibraryClient['write'] = (...change) => phoneClient().write(...change)
  return {
    carryOut: {
      accepted: (cards) =>
        carry(cards, {
          changeSet: async (chosen) => (await applyActs(chosen)).failed,
          async merge({ title, ...proposed }) {
            try {
              const question = `Merge into “${title}”`
              await mergeNotes(phoneClient(), { ...proposed, question, told: null })
            } catch (error) {
              const isGone = error instanceof MergeGoneError
              if (!isGone || !(await isMergeDone(phoneClient().db, proposed.id))) throw error
            }
          },
          deletion: (proposed) => write(acceptDeletion, proposed),
          async fendle(id) {
            const change = await readSuggestedFendle(phoneClient().db, id)
            await agreeToShow(phoneClient(), { change, confirm: 'Accept' })
            await write(decideFendleSuggestion, id, 'accepted')
          },
          // The server takes the proposal as accepted once any planning begins.
          rebuild: () => agentRunsApi.startRebuild().finally(refreshLibrarian),
        }),
      skipped: (cards) =>
        carry(cards, {
          changeSet: dismissActs,
          merge: ({ id }) => write(dismissMerge, id),
          deletion: ({ suggestionId }) => write(decideDeletion, suggestionId, 'dismissed'),
          fendle: (id) => write(decideFendleSuggestion, id, 'dismissed'),
        }),
    },
    takeBack: {
      accepted: (cards) =>
        carry(cards, {
          changeSet: async ({ changeSetId, actionIds }) =>
            (await undoChangeSet(changeSetId, { actionIds })).failed,
          merge: ({ id }) => partNotes(phoneClient(), id),
          deletion: (proposed) => write(undoDeletion, proposed),
          fendle: () => Promise.reject(new Error('A new fendle is deleted from its own page.')),
        }),
      skipped: (cards) =>
        carry(cards, {
          changeSet: (chosen) => reopenActs(chosen).then(nothingFailed),
          merge: ({ id }) => write(undoMerge, id),
          deletion: ({ suggestionId }) => write(decideDeletion, suggestionId, 'pending'),
          fendle: (id) => write(decideFendleSuggestion, id, 'pending'),
        }),
    },
    tell,
  }
}

/** One that fails doesn't stop the others. */
async function carry(cards: readonly CatchUpCard[], work: Work): Promise<Refusals> {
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
  const inSets = groupBy(cards, ({ kind, origin }) => {
    const isInSet = origin.from === 'change_set' && !(kind === 'rebuild' && work.rebuild)
    return isInSet ? origin.changeSetId : null
  })
  const local = inSets.get(null) ?? []
  inSets.delete(null)
  await Promise.all([
    ...[...inSets].map(([changeSetId, ofSet]) => {
      const actionIds = ofSet.map(({ id }) => id)
      return attempt(actionIds, () => work.changeSet({ changeSetId: changeSetId ?? '', actionIds }))
    }),
    (async () => {
      for (const card of local) {
        const wording = card.origin.from === 'merge' ? mergeFailure : undefined
        await attempt([card.id], () => decideHere(card, work).then(nothingFailed), wording)
      }
    })(),
  ])
  return refusals
}

function decideHere({ id, kind, act, origin }: CatchUpCard, work: Work): Promise<unknown> {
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

/** Says why nothing was done, if there is one reason, or else how much. */
const tell: DecisionPorts['tell'] = ({ verdict, isUndo, refusals, asked }) => {
  const [why = '', ...more] = new Set(refusals.values())
  const isOneReason = refusals.size === asked && more.length === 0
  const decided = verdict === 'accepted' ? 'accept' : 'skip'
  const still = verdict === 'accepted' ? 'still applied' : 'still skipped'
  const object = refusals.size === asked ? 'that' : `${refusals.size} of ${asked}`
  const text = isUndo
    ? failure({ verb: 'undo', object, still })
    : failure({ verb: decided, object: `${refusals.size} of ${asked}`, still: 'still here' })
  showMessage({ kind: 'failure', text: isOneReason && why ? why : text })
}
