import { askDecision } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { isConnected } from '@fendles/client/library/statusStore'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readFendleMove } from '@fendles/client/reads/sharing/libraryChanges'
import { lostNotesRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import { NO_COLOUR_HEX } from '@fendles/core/fendles/colour'
import type { FendleId } from '@fendles/core/ids/recordId'
import { accessWording } from '@fendles/core/sharing/accessWording'
import { moveIntoSharedQuestion } from '@fendles/core/sharing/fendleSharing'
import { at } from '@fendles/core/values/at'
import type { Decision } from '@fendles/core/wording/decision'
import { useState } from 'react'
import {
  useMoveFendle,
  useMoveFendleAmongSiblings,
  useRenameFendle,
  useSetFendleColor,
  useSetFendleDescription,
  useSetFendleIcon,
  useSetFendlePinned,
  useUndoFendleEdit,
} from '../fendleActions'
import { type Fendle, useFendleTree } from '../fendleReads'
import { changeFendle, tryOrOfferRetry } from './changeFendle'
import { createExpectedOrders } from './createExpectedOrders'

export function useEditFendle() {
  const client = useClient()
  const { data: tree } = useFendleTree()
  const rename = useRenameFendle()
  const describe = useSetFendleDescription()
  const setColor = useSetFendleColor()
  const setIcon = useSetFendleIcon()
  const setPinned = useSetFendlePinned()
  const undoEdit = useUndoFendleEdit()
  const move = useMoveFendle()
  const moveAmongSiblings = useMoveFendleAmongSiblings()
  const [orders] = useState(createExpectedOrders)
  return {
    rename: ({ id: fendleId, name: before }: Fendle, name: string) =>
      changeFendle({
        change: () => rename({ fendleId, name }),
        undo: () => undoEdit({ fendleId, before: { name: before }, after: { name: name.trim() } }),
        did: `Renamed to ${name.trim()}`,
      }),

    describe: ({ id: fendleId, description: before }: Fendle, text: string) => {
      const description = text.trim() || null
      return changeFendle({
        change: () => describe({ fendleId, description }),
        undo: () => undoEdit({ fendleId, before: { description: before }, after: { description } }),
        did: 'Description changed',
      })
    },

    /** `color` is a hex code. */
    colour: ({ id: fendleId, color: before }: Fendle, color: string) =>
      changeFendle({
        change: () => setColor({ fendleId, color }),
        undo: () =>
          undoEdit({ fendleId, before: { color: before ?? NO_COLOUR_HEX }, after: { color } }),
        did: 'Colour changed',
      }),

    setIcon: ({ id: fendleId, icon: before }: Fendle, icon: string | null) =>
      changeFendle({
        change: () => setIcon({ fendleId, icon }),
        undo: () => undoEdit({ fendleId, before: { icon: before }, after: { icon } }),
        did: 'Icon changed',
      }),

    setPinned: ({ id: fendleId, name, pinnedAt }: Fendle, isPinned: boolean) =>
      changeFendle({
        change: () => setPinned({ fendleId, isPinned }),
        undo: () => setPinned({ fendleId, isPinned: !isPinned, pinnedAt }),
        did: `${isPinned ? 'Pinned' : 'Unpinned'} ${name}`,
      }),

    /** Asks for confirmation if other people would gain access. */
    moveTo: (fendle: Fendle, parentId: FendleId | null) =>
      tryOrOfferRetry(async () => {
        const { id: fendleId, name } = fendle
        const into = parentId === null ? null : (tree.byId.get(parentId) ?? null)
        const { question, lostLine } = await sharingOfMove(client, { fendle, into })
        const where = parentId === null ? 'the top level' : (into?.name ?? 'another fendle')
        const go = () =>
          changeFendle({
            change: () => move({ fendleId, parentId }),
            undo: (before) => move({ fendleId, ...before }),
            did: lostLine ?? `Moved ${name} to ${where}`,
          })
        if (question) askDecision(question, () => void go())
        else await go()
      }),

    moveBy: async ({ id: fendleId, name, parentId }: Fendle, direction: 'up' | 'down') => {
      const siblingIds = orders.latest(tree.childrenOf(parentId).map(({ id }) => id))
      const slot = siblingIds.indexOf(fendleId)
      const next = slot + (direction === 'up' ? -1 : 1)
      if (siblingIds[next] === undefined) return
      orders.expect(siblingIds.toSpliced(slot, 1).toSpliced(next, 0, fendleId))
      const isMoved = await changeFendle({
        change: () => moveAmongSiblings({ fendleId, direction, siblingIds }),
        undo: async () => {
          await move({ fendleId, parentId, beforeId: siblingIds[slot + 1] })
          orders.expect(siblingIds)
        },
        did: `Moved ${name} ${direction}`,
      })
      if (!isMoved) orders.forget()
    },
  }
}

type Move = { fendle: Fendle; into: Pick<Fendle, 'id' | 'name'> | null }

/** The confirmation before a move and the message after it, if other people gain or lose access. */
async function sharingOfMove(
  { db, userId, status }: LibraryClient,
  { fendle, into }: Move,
): Promise<{ question: Decision | null; lostLine: string | null }> {
  if (userId === null) return { question: null, lostLine: null }
  const change = await readFendleMove(db, { fendleId: fendle.id, intoId: into?.id ?? null })
  const { gained, lost } = await readAccessChange(db, { me: userId, change })
  const lostIds = lost.map(({ userId }) => userId)
  const scope = { fendleId: fendle.id, onlyHere: false }
  const { added } = at(await readOnce(db, lostNotesRead(scope, lostIds)), 0)
  return {
    question: moveIntoSharedQuestion({ fendle: fendle.name, into: into?.name ?? null, gained }),
    lostLine: accessWording(
      { lostFendle: { names: lost.map(({ name }) => name), added } },
      { isOffline: !isConnected(status.getSnapshot()) },
    ),
  }
}
