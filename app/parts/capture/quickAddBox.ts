import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useSyncExternalStore } from 'react'
import { type TaskStart, taskStartNow } from '../tasks/taskStart'
import { dayInFront } from './dayInFront'

/** When a new event is, as long as its words say nothing else. */
export type EventStart = {
  /** Null for today. */
  day: string | null
  /** Of the day; null for all of it. */
  minute: number | null
}

/** What one writes over whatever screen shows. */
type Opening =
  | { kind: 'note' }
  | { kind: 'task'; start: TaskStart; day: string | null }
  | { kind: 'event'; start: EventStart }

/** Each opening has a key of its own. */
export type QuickAddBox = Opening & { key: number }

const box = createWatchedValue<QuickAddBox | null>(null)
let openings = 0
let leaveNoteBox: (() => Promise<void>) | null = null

export function useNewBox(): QuickAddBox | null {
  return useSyncExternalStore(box.subscribe, box.get)
}

export function openNoteBox(): void {
  open({ kind: 'note' })
}

export function openTaskBox(): void {
  open({ kind: 'task', start: taskStartNow(), day: dayInFront.get() })
}

/** Without a start, the event begins on the day in front. */
export function openEventBox(start: EventStart = { day: dayInFront.get(), minute: null }): void {
  open({ kind: 'event', start })
}

/** The box of that opening has closed. Another one may have taken its place meanwhile. */
export function newBoxGone(key: number): void {
  if (box.get()?.key === key) box.set(null)
}

export const newBoxNow = box.get

/** Tells how the open note box makes way. Gives the way to take that back. */
export function registerNoteBoxLeave(leave: () => Promise<void>): () => void {
  leaveNoteBox = leave
  return () => {
    if (leaveNoteBox === leave) leaveNoteBox = null
  }
}

/** Resolves once an open note box has made way, and at once where there is none. */
export async function leaveNoteBoxIfOpen(): Promise<void> {
  try {
    await leaveNoteBox?.()
  } catch {
    // The box has told the person itself, and whoever waits takes its place all the same.
  }
}

function open(opening: Opening): void {
  openings += 1
  // It goes on saving what it holds after the new one has taken its place.
  void leaveNoteBoxIfOpen()
  box.set({ ...opening, key: openings })
}
