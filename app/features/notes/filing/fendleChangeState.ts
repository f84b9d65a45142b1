import { useNow } from '@fendles/app/base/dates/useNow'
import { useRead } from '@fendles/app/base/library/useRead'
import {
  type FendleMove,
  fendleMoveStatusOf,
  openFendleMovesRead,
} from '@fendles/client/reads/fendleMoves'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { FendleChangeState } from './noteTags'

/** A note's last fendle change, until the server accepts it or the person sees that it failed. */
export function useOpenFendleMove(noteId: NoteId): FendleMove | null {
  return useRead(openFendleMovesRead(noteId), fendleMoveStatusOf).data.receipt
}

/** Most changes reach the server within this time. Showing "waiting" earlier would only flicker. */
const SHOW_WAITING_AFTER_MS = 2000

export function useFendleChangeState(move: FendleMove | null): FendleChangeState | null {
  const showWaitingAt = move ? Date.parse(move.createdAt) + SHOW_WAITING_AFTER_MS : 0
  const now = useNow(move ? [showWaitingAt] : [])
  if (!move) return null
  if (move.state !== 'failed') return now >= showWaitingAt ? 'waiting' : null
  return move.fendlesChangedTo === null ? 'refused' : 'changed elsewhere'
}
