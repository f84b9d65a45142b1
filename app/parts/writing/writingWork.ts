import type { NoteId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useSyncExternalStore } from 'react'
import { showMessage } from '../../base/frame/appMessage'
import { type AiProposal, aiProposalMessage, hasTextToKeep } from './aiProposal'
import type { WritingRequest } from './runWritingTool'

type WritingWork =
  { running: WritingRequest; proposal: null } | { running: null; proposal: AiProposal }

// Kept outside the components, because the person may close the sheet or leave the page while a tool is running.

const works = createObservableValue<ReadonlyMap<NoteId, WritingWork>>(new Map())
const openSheets = new Set<NoteId>()
/** For each note whose page is in front, the function that opens the sheet. */
const pages = new Map<NoteId, () => void>()
/** The note whose page is being reopened to show a result. */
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
  request: WritingRequest
  work(): Promise<AiProposal>
  /** Whether the note still exists. */
  isThere(): Promise<boolean>
  /** Reopens the note if its page isn't in front. */
  goBack(): void
}

export async function startWriting(noteId: NoteId, run: Run): Promise<void> {
  const { request, work, isThere, goBack } = run
  const running: WritingWork = { running: request, proposal: null }
  setWork(noteId, running)
  const proposal = await work()
  // The library has been closed in the meantime.
  if (works.get().get(noteId) !== running) return
  if (openSheets.has(noteId)) return setWork(noteId, { running: null, proposal })
  if (!(await isThere())) return setWork(noteId, null)
  if (hasTextToKeep(proposal)) {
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

export function endWriting(noteId: NoteId): void {
  setWork(noteId, null)
}

/**
 * Call this while the sheet is open, so that results are shown in it. After it has closed, only results with text for
 * the note are kept.
 */
export function followSheet(noteId: NoteId): () => void {
  openSheets.add(noteId)
  return () => {
    openSheets.delete(noteId)
    const proposal = works.get().get(noteId)?.proposal
    if (proposal && !hasTextToKeep(proposal)) setWork(noteId, null)
  }
}

/** Call this while the note's page is in front. `open` is called to show a result. */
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
