import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { wordsOf } from '@fendles/client/note-text/storedDocument'
import { UnreadableDraftError } from '@fendles/client/note-text/unfinishedNote'
import { failure } from '@fendles/core/wording/failure'
import type { NoteText } from '../../editor/link/noteText'
import { appLog } from '../../frame/appLog'
import { showMessage } from '../../frame/appMessage'
import { type CaptureDraftJournal, openCaptureJournal } from '../saving/captureDraftJournal'
import type { ComposerHost } from './composerHost'
import {
  type ComposerEffect,
  type ComposerEvent,
  type ComposerState,
  composerNext,
  initialComposerState,
} from './composerNext'
import { type DraftFacts, draftIsEmpty } from './draftFacts'

/** What the composer asks of the editor that shows its words. */
export type ComposerEditor = {
  blur(): void
  focus(): void
  /** Resolves once the draft has all that was typed. */
  finishTyping(): Promise<void>
}

export type ComposerSnapshot = {
  state: ComposerState
  /** The draft's words. Null until the phone has opened them. */
  text: NoteText | null
  isEmpty: boolean
  /** Why the draft couldn't be opened, or its latest words can't be kept. */
  draftProblem: string | null
}

export type NoteComposer = ReturnType<typeof createNoteComposer>

/** One composer at work: hears what happens, lets `composerNext` decide, and does what it says. */
export function createNoteComposer(
  client: LibraryClient,
  editor: ComposerEditor,
  firstHost: ComposerHost,
) {
  const listeners = new Set<() => void>()
  let host = firstHost
  let journal: CaptureDraftJournal | null = null
  let isRemoved = false
  let running = Promise.resolve()
  let snapshot: ComposerSnapshot = {
    state: initialComposerState(host.kind),
    text: null,
    isEmpty: true,
    draftProblem: null,
  }

  function show(part: Partial<ComposerSnapshot>): void {
    const keys = Object.keys(part) as (keyof ComposerSnapshot)[]
    // Most letters change nothing that a screen shows.
    if (keys.every((key) => part[key] === snapshot[key])) return
    snapshot = { ...snapshot, ...part }
    for (const listener of [...listeners]) listener()
  }

  function subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  function facts(): DraftFacts {
    const { title, body } = journal ? wordsOf(journal.draft.doc) : { title: '', body: '' }
    return { ...NO_MEDIA, words: title + body }
  }

  function dispatch(event: ComposerEvent): void {
    const draft = facts()
    const { state, effects } = composerNext(snapshot.state, event, draft)
    show({ state, isEmpty: draftIsEmpty(draft) })
    for (const effect of effects) run(effect, effects)
  }

  function run(effect: ComposerEffect, all: ComposerEffect[]): void {
    const { size, saving } = snapshot.state
    switch (effect) {
      case 'blurEditor':
        editor.blur()
        break
      case 'focusEditor':
        editor.focus()
        break
      case 'save':
        running = save(() => {
          host.saveLanded?.()
          if (all.includes('receiptAfterClose')) host.receiptAfterClose?.()
        })
        break
      case 'saveAndHandOver':
        running = save(host.handOver)
        break
      case 'discard':
        running = discard()
        break
      case 'close':
        if (!isRemoved) host.leave({ size, saving })
        break
      case 'reopen':
        host.reopen?.()
        break
      case 'unmountDim':
        host.unmountDim?.()
        break
      case 'giveUp':
        host.gone()
    }
  }

  async function save(onSaved: (noteId: string) => void): Promise<void> {
    if (!journal) return
    let noteId: string
    try {
      noteId = await journal.save({ finishTyping: editor.finishTyping })
    } catch (error) {
      appLog.error('capture.save', { cause: String(error) })
      dispatch({ type: 'saveFailed', message: NOT_SAVED })
      // In a composer that has gone, nobody would read it.
      if (snapshot.state.phase === 'closed') showMessage({ kind: 'failure', text: NOT_SAVED })
      return
    }
    dispatch({ type: 'saved' })
    onSaved(noteId)
  }

  async function discard(): Promise<void> {
    try {
      await journal?.discard()
    } catch (error) {
      appLog.error('capture.discard', { cause: String(error) })
      showMessage({ kind: 'failure', text: NOT_DISCARDED })
    }
  }

  function begin({ draft }: CaptureDraftJournal): () => void {
    const follow = () => dispatch({ type: 'typed' })
    const tellProblem = () => show({ draftProblem: draft.getSnapshot().status.band })
    show({ text: draft })
    follow()
    tellProblem()
    draft.doc.on('update', follow)
    const stopTelling = draft.subscribe(tellProblem)
    return () => {
      draft.doc.off('update', follow)
      stopTelling()
    }
  }

  return {
    dispatch,
    subscribe,
    getSnapshot: () => snapshot,

    /** The host's functions may be new ones with every drawing. */
    setHost(next: ComposerHost): void {
      host = next
    },

    /** Opens the draft. Gives what to do when its surface is removed, by whomever. */
    open(): () => void {
      let leave = () => {}
      openReadableJournal(client).then(
        (opened) => {
          if (isRemoved) return
          journal = opened
          leave = begin(opened)
        },
        (error) => {
          appLog.error('capture.open', { cause: String(error) })
          show({ draftProblem: NOT_OPENED })
        },
      )
      return () => {
        isRemoved = true
        leave()
        dispatch({ type: host.kind === 'route' ? 'back' : 'forceClose' })
      }
    },

    /** Makes way for something else. Resolves once the words are saved, or kept as a draft. */
    async closeAndWait(): Promise<void> {
      dispatch({ type: 'forceClose' })
      await running
    },
  }
}

/** Words that can't be read are set aside, so that the person can write all the same. */
async function openReadableJournal(client: LibraryClient): Promise<CaptureDraftJournal> {
  try {
    return await openCaptureJournal(client)
  } catch (error) {
    if (!(error instanceof UnreadableDraftError)) throw error
    showMessage({ kind: 'failure', text: error.message })
    return openCaptureJournal(client)
  }
}

const NO_MEDIA = { attachments: 0, takes: 0, recording: false }

const NOT_SAVED = failure({ verb: 'save', object: 'that note', still: 'kept as a draft' })
const NOT_OPENED = failure({ verb: 'open', object: 'your unfinished note', still: 'still here' })
const NOT_DISCARDED = failure({ verb: 'discard', object: 'that note', still: 'kept as a draft' })
