import { askDecision } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import { NO_COLOUR_HEX } from '@fendles/core/fendles/colour'
import type { FendleId } from '@fendles/core/ids/recordId'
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
import { sharingOfMove } from './sharingOfMove'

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
