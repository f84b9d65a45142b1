import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import { openWhatChanged } from '@fendles/app/base/frame/navigation/openWhatChanged'
import {
  chatReceipt,
  receiptOfAll,
  type UndoState,
  undoErrorView,
} from '@fendles/core/chat/receipts'
import type { AppliedChatAction } from '@fendles/core/wire/chat'
import { ACTION } from '@fendles/core/wording/action'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { useState } from 'react'
import { undoChangeSet } from '../../librarian/change-sets/undoChangeSet'
import { refreshLibrarian } from '../../librarian/librarianReads'
import { agentRunsApi } from '../../librarian/runs/agentRunsApi'

const WHAT_CHANGED = { label: 'What changed', chevron: true, onPress: openWhatChanged }

export function ChatAppliedActions({ actions }: { actions: readonly AppliedChatAction[] }) {
  const zone = useActiveTimezone()
  const now = new Date(useNow([], { midnightIn: zone }))
  const { undoOf, undo } = useUndoActions()
  const receipts = actions.map((applied) =>
    chatReceipt(applied, undoOf(applied.action.id), { now, zone }),
  )
  const [first, ...others] = receipts
  if (!first) return null
  const { title, note, undone, undoable } = others.length > 0 ? receiptOfAll(receipts) : first
  const isPending = actions.some(({ action }) => undoOf(action.id).kind === 'pending')
  return (
    <MessageCard
      kind="receipt"
      text={title}
      secondLine={note ?? undefined}
      action={undoable ? { label: ACTION.undo, onPress: () => undo(actions) } : null}
      inertTrailing={undone ? 'Undone' : isPending ? ACTION.undo : undefined}
      door={WHAT_CHANGED}
      onOpen={others.length > 0 ? openWhatChanged : undefined}
      testID="chat-changes"
    />
  )
}

const NOT_TRIED: UndoState = { kind: 'none' }

function useUndoActions() {
  const [states, setStates] = useState<ReadonlyMap<string, UndoState>>(new Map())

  async function undo(actions: readonly AppliedChatAction[]): Promise<void> {
    const ids = actions.flatMap(({ action }) => (action.status === 'applied' ? action.id : []))
    const set = (stateOf: (id: string) => UndoState) =>
      setStates((current) => new Map([...current, ...ids.map((id) => [id, stateOf(id)] as const)]))
    set(() => ({ kind: 'pending' }))
    set(await undoActions(ids, actions[0]?.changeSetId))
    await refreshLibrarian()
  }
  return { undo, undoOf: (id: string) => states.get(id) ?? NOT_TRIED }
}

async function undoActions(
  ids: readonly string[],
  changeSetId: string | undefined,
): Promise<(id: string) => UndoState> {
  try {
    const [only = '', ...others] = ids
    if (others.length === 0 || changeSetId === undefined) {
      const { message } = await agentRunsApi.undoAct(only)
      // A message means that part of the change couldn't be undone.
      return () => (message ? { kind: 'refused', message } : { kind: 'undone' })
    }
    const { kind, failed } = await undoChangeSet(changeSetId, { actionIds: ids })
    if (kind === 'still_working') return () => ({ kind: 'pending' })
    const reasons = new Map(failed.map(({ actionId, message }) => [actionId, message]))
    return (id) => {
      const message = reasons.get(id)
      return message ? { kind: 'refused', message } : { kind: 'undone' }
    }
  } catch (error) {
    // The person decided against the undo, because it would have let other people see more.
    return () => (error instanceof KeptPrivateError ? NOT_TRIED : undoErrorView(error))
  }
}
