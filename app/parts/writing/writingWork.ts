import type { NoteId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useSyncExternalStore } from 'react'
import { showMessage } from '../../base/frame/appMessage'
import { type AiProposal, aiProposalMessage, hasWordsToKeep } from './aiProposal'
import type { WritingWish } from './runWritingTool'

/** What a writing tool is doing for a note, or what it came to. */
type WritingWork =
  { running: WritingWish; proposal: null } | { running: null; proposal: AiProposal }

// The person may close the sheet while a tool runs, or go on to another page. Its answer waits here.

const works = createWatchedValue<ReadonlyMap<NoteId, WritingWork>>(new Map())
const openSheets = new Set<NoteId>()
/** How the sheet opens on the pages that are in front. */
const pages = new Map<NoteId, () => void>()
let awaited: NoteId | null = null

const NOTHING = { running: null, proposal: null }

export function useWritingWork(noteId: NoteId): WritingWork | typeof NOTHING {
  return useSyncExternalStore(works.subscribe, () => works.get().get(noteId) ?? NOTHING)
}

function setWork(noteId: NoteId, work: WritingWork | null): void {
  const next = new Map(works.get())
  if (work) next.set(noteId, work)
  else next.delete(noteId)
  works.set(next)
}

type Run = {
  wish: WritingWish
  work(): Promise<AiProposal>
  /** The note hasn't been deleted or discarded. */
  isThere(): Promise<boolean>
  /** Goes back to the note, whose page has gone. */
  goBack(): void
}

export async function startWriting(noteId: NoteId, run: Run): Promise<void> {
  const { wish, work, isThere, goBack } = run
  const running: WritingWork = { running: wish, proposal: null }
  setWork(noteId, running)
  const proposal = await work()
  // The library has closed meanwhile.
  if (works.get().get(noteId) !== running) return
  if (!(await isThere())) return setWork(noteId, null)
  if (openSheets.has(noteId)) setWork(noteId, { running: null, proposal })
  else if (hasWordsToKeep(proposal)) {
    setWork(noteId, { running: null, proposal })
    const action = { label: 'Show', onPress: () => show(noteId, goBack) }
    showMessage({ kind: 'receipt', text: 'The writing tool has an answer', action })
  } else {
    setWork(noteId, null)
    const kind = proposal.kind === 'answer' ? 'receipt' : 'failure'
    showMessage({ kind, text: aiProposalMessage(proposal) })
  }
}

function show(noteId: NoteId, goBack: () => void): void {
  const open = pages.get(noteId)
  if (!open) awaited = noteId
  const go = open ?? goBack
  go()
}

/** The person has kept the answer, or doesn't want it. */
export function endWriting(noteId: NoteId): void {
  setWork(noteId, null)
}

/**
 * Answers come into the sheet while it is open. Returns how to say that it has closed: then only an answer
 * that the person could keep stays for the next time.
 */
export function followSheet(noteId: NoteId): () => void {
  openSheets.add(noteId)
  return () => {
    openSheets.delete(noteId)
    const proposal = works.get().get(noteId)?.proposal
    if (proposal && !hasWordsToKeep(proposal)) setWork(noteId, null)
  }
}

/** While the note's page is in front, `open` opens the sheet for an answer that comes. */
export function followPage(noteId: NoteId, open: () => void): () => void {
  pages.set(noteId, open)
  if (awaited === noteId) open()
  awaited = null
  return () => {
    if (pages.get(noteId) === open) pages.delete(noteId)
  }
}

export function forgetWriting(): void {
  works.set(new Map())
}
