import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useEffect, useSyncExternalStore } from 'react'
import { getVisibleTaskList, type VisibleTaskList } from '../tasks/visibleTaskList'
import { dayInFront } from './dayInFront'

/** The time suggested for a new event. */
export type EventStart = {
  /** Null for today. */
  day: string | null
  /** The minute of the day. Null for an all-day event. */
  minute: number | null
}

type Opening =
  | { kind: 'note' }
  | { kind: 'task'; start: VisibleTaskList; day: string | null }
  | { kind: 'event'; start: EventStart }

export type QuickAddBox = Opening & { key: number }

const box = createObservableValue<QuickAddBox | null>(null)
let openings = 0
let leaveNoteBox: (() => Promise<void>) | null = null

export function useQuickAddBox(): QuickAddBox | null {
  // Closes the box on signing out. Otherwise it would reopen for the next person who signs in.
  useEffect(() => () => box.set(null), [])
  return useSyncExternalStore(box.subscribe, box.get)
}

export function openNoteBox(): void {
  open({ kind: 'note' })
}

export function openTaskBox(): void {
  open({ kind: 'task', start: getVisibleTaskList(), day: dayInFront.get() })
}

export function openEventBox(start: EventStart = { day: dayInFront.get(), minute: null }): void {
  open({ kind: 'event', start })
}

/** Does nothing if another box was opened in the meantime. */
export function forgetClosedBox(key: number): void {
  if (box.get()?.key === key) box.set(null)
}

export const getQuickAddBox = box.get

/** `leave` closes the open note box and keeps its text as a draft. */
export function registerNoteBoxClose(leave: () => Promise<void>): () => void {
  leaveNoteBox = leave
  return () => {
    if (leaveNoteBox === leave) leaveNoteBox = null
  }
}

export async function closeNoteBoxIfOpen(): Promise<void> {
  try {
    await leaveNoteBox?.()
  } catch {
    // The note box shows this error itself.
  }
}

function open(opening: Opening): void {
  openings += 1
  // Don't wait: the open note continues to save in the background.
  void closeNoteBoxIfOpen()
  box.set({ ...opening, key: openings })
}
