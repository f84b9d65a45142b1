import { KeptPrivateError } from '@fendles/app/base/api/KeptPrivateError'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { openWhatChanged } from '@fendles/app/base/frame/navigation/openWhatChanged'
import {
  type ChatReceipt,
  chatReceipt,
  collapsedReceiptsTitle,
  type UndoState,
  undoErrorView,
} from '@fendles/core/chat/receipts'
import type { AppliedChatAction } from '@fendles/core/wire/chat'
import { ACTION } from '@fendles/core/wording/action'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useState } from 'react'
import { refreshLibrarian } from '../../librarian/librarianReads'
import { agentRunsApi } from '../../librarian/runs/agentRunsApi'

const WHAT_CHANGED = { label: 'What changed', chevron: true, onPress: openWhatChanged }

/** What an answer changed in the library. A single change can be taken back here. */
export function ChatAppliedActions({ actions }: { actions: readonly AppliedChatAction[] }) {
  const zone = useActiveTimezone()
  const now = new Date(useNow([], { midnightIn: zone }))
  const { undoOf, undo } = useUndoActions()
  const receipts = actions.map((applied) =>
    chatReceipt(applied, undoOf(applied.action.id), { now, zone }),
  )
  const [first, ...others] = receipts
  if (!first) return null
  return (
    <Card padding={0} testID="chat-changes">
      {others.length === 0 ? (
        <SingleReceipt
          receipt={first}
          isPending={undoOf(first.id).kind === 'pending'}
          onUndo={() => undo(first.id)}
        />
      ) : (
        <MessageLine
          kind="receipt"
          text={collapsedReceiptsTitle(receipts)}
          action={WHAT_CHANGED}
          onOpen={openWhatChanged}
        />
      )}
    </Card>
  )
}

type SingleProps = { receipt: ChatReceipt; isPending: boolean; onUndo(): Promise<void> }

function SingleReceipt({ receipt, isPending, onUndo }: SingleProps) {
  const { title, note, undone, undoable } = receipt
  const inert = undone ? 'Undone' : isPending ? ACTION.undo : undefined
  return (
    <MessageLine
      kind="receipt"
      text={title}
      secondLine={note ?? undefined}
      action={undoable ? { label: ACTION.undo, onPress: onUndo } : null}
      inertTrailing={inert}
      door={WHAT_CHANGED}
    />
  )
}

const NOT_TRIED: UndoState = { kind: 'none' }

function useUndoActions() {
  const [states, setStates] = useState<ReadonlyMap<string, UndoState>>(new Map())
  const set = (id: string, state: UndoState) => setStates((known) => new Map(known).set(id, state))

  async function undo(id: string): Promise<void> {
    set(id, { kind: 'pending' })
    set(id, await undoAction(id))
    await refreshLibrarian()
  }
  return { undo, undoOf: (id: string) => states.get(id) ?? NOT_TRIED }
}

async function undoAction(id: string): Promise<UndoState> {
  try {
    const { message } = await agentRunsApi.undoAct(id)
    // A part of it had to stay.
    return message ? { kind: 'refused', message } : { kind: 'undone' }
  } catch (error) {
    return error instanceof KeptPrivateError ? NOT_TRIED : undoErrorView(error)
  }
}
