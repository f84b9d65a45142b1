import { Compartment, EditorState, type Transaction } from '@codemirror/state'
import { EditorView, keymap, placeholder } from '@codemirror/view'
import type {
  ExpectedFile,
  FileInPastedText,
  PageMessage,
  PastedFile,
} from '@fendles/core/editor-messages/pageMessages'
import type { FormatCommand, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import { afterComposing } from './afterComposing'
import { askForLink } from './askForLink'
import { focusWhereRead, isCaretInSight, keepCaretInSight, scrollToCaret } from './caretInSight'
import { setChangedLines } from './changedLines'
import { copying } from './clipboard/copying'
import { handleDroppedFiles, pasteAgain, pasting } from './clipboard/paste'
import { prepareForComposing, readComposed } from './composing'
import { forgetAbsentPictures, setFiles, setPicture } from './filesInText'
import { formatKeys, runFormat } from './formatCommands'
import { isInWebKit } from './isInWebKit'
import { isOutsideText } from './isOutsideText'
import { lineWriters } from './lineWriters'
import { openWithKeys } from './linkKeys'
import { holdLink, linkPresses } from './linkPresses'
import { collaboration, coveredBy, mayWrite, NOTE_EXTENSIONS } from './noteExtensions'
import { leaveUpwards, noteHead } from './noteHead'
import { FROM_APP, FROM_OTHERS, type NoteHistory } from './noteHistories'
import { offsetOf, placeOfCaret } from './notePlaces'
import { noteReports } from './noteReports'
import { noteSections } from './noteSections'
import { leadTabToPanel } from './passWithTab'
import { pictureRequests } from './pictureRequests'
import { noticeHolds } from './pressAndHold'
import { returnToPlace } from './readingPlace'
import { returnToField } from './returnToField'
import { setLink } from './setLink'
import { showRange } from './shownRange'
import { showUndoneText } from './showUndoneText'
import { keepCellOpen } from './tables/keepCellOpen'
import { tableKeys } from './tables/tableKeys'
import { beginsUndoStep } from './undoSteps'
import { mayHaveKeyboard, TICK_KEYS } from './widgets'
import { setWordDecorations } from './wordDecorations'
import { followEnd, writingAtEnd } from './writingAtEnd'

type OpenMessage = Extract<PhoneMessage, { type: 'open' }>
type NoteMessage = Exclude<PhoneMessage, { type: 'open' | 'leave' | 'close' | 'theme' }>

export type OpenedNote = ReturnType<typeof createOpenedNote>

/** Wait this long before reading the text, because Android's keyboards delay key presses slightly. */
const KEY_DELAY_MS = 25

/** A note on the page, connected to its document in the app. */
export function createOpenedNote(
  message: OpenMessage,
  history: NoteHistory,
  send: (message: PageMessage) => void,
) {
  const { document: noteDocument, undo } = history
  const body = noteDocument.getText('body')
  const writers = lineWriters(noteDocument)
  /** Who has the note open, and where their carets are. */
  const awareness = new Awareness(noteDocument)
  if (message.person) awareness.setLocalStateField('user', message.person)
  const writable = new Compartment()
  const covered = new Compartment()
  const keyboard = new Compartment()
  /** Settles when the app has all pasted files. On phones, reading a large picture takes a moment. */
  let pasted: Promise<unknown> = Promise.resolve()

  const state = EditorState.create({
    doc: body.toString(),
    extensions: [
      // By default, "\r\n" is one character in the editor, but two in `noteDocument`.
      EditorState.lineSeparator.of('\n'),
      writable.of(mayWrite(!message.readOnly)),
      covered.of([]),
      keyboard.of([]),
      placeholder(message.placeholder ?? ''),
      EditorView.updateListener.of((update) => reports.onViewUpdate(update)),
      pictureRequests((id) => send({ type: 'picture-ask', id })),
      linkPresses(send),
      EditorView.contentAttributes.of(namesOfKeys()),
      // Must come first, because a note can begin with a table.
      keymap.of(tableKeys),
      leaveUpwards(() => head?.title.focus()),
      keymap.of(formatKeys),
      askForLink(send),
      NOTE_EXTENSIONS,
      copying,
      pasting({ insertFiles, storeFiles }),
      collaboration(body, awareness, undo),
    ],
  })
  const view = new EditorView({
    // Selecting the start makes `caretAtText` move the caret past a checkbox or another marker. Otherwise people who
    // reach the text with Tab would type before the marker.
    state: state.update({ selection: { anchor: 0 } }).state,
    dispatchTransactions: dispatch,
  })
  prepareForComposing(view)
  const runAfterComposing = afterComposing(view.dom)
  const stopShowingUndoneText = showUndoneText(view, undo)
  const head =
    message.head &&
    noteHead({
      ...message.head,
      title: noteDocument.getText('title'),
      body: view,
      extensions: [
        writable.of(mayWrite(!message.readOnly)),
        collaboration(noteDocument.getText('title'), awareness, undo),
      ],
    })
  const field = returnToField(view)
  const reports = noteReports({ view, title: head?.title, undo, send })
  const above = noteSections((id, key) => send({ type: 'section-press', id, key }))
  const below = noteSections((id, key) => send({ type: 'section-press', id, key }))
  view.contentDOM.before(above.dom)
  view.contentDOM.after(below.dom)
  for (const { dom } of [above, below]) dom.addEventListener('keydown', undoInApp)
  handleDroppedFiles(view, insertFiles)
  noticeHolds(view.contentDOM, (target) => holdLink(target, send))
  openWithKeys(view, send)
  const atEnd = writingAtEnd(view)
  view.dom.addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Escape' && !isComposing) send({ type: 'escape' })
  })
  // Add the note to the page last. Otherwise each part would cause a new layout.
  enter(message)
  noteDocument.on('update', sendUpdate)
  awareness.on('update', (_: unknown, origin: unknown) => {
    if (origin === FROM_OTHERS) return
    const update = encodeAwarenessUpdate(awareness, [noteDocument.clientID])
    send({ type: 'awareness', update: base64OfBytes(update) })
  })

  /** Otherwise the browser would undo the last typing, for example right after the note was added to a fendle. */
  function undoInApp(event: KeyboardEvent): void {
    if (event.key !== 'z' || !(event.ctrlKey || event.metaKey)) return
    event.preventDefault()
    send({ type: 'undo' })
  }

  function enter({ textScale }: OpenMessage): void {
    document.documentElement.style.setProperty('--scale', String(textScale))
    document.body.append(view.dom)
    view.requestMeasure()
    head?.title.requestMeasure()
  }

  function dispatch(transactions: readonly Transaction[]): void {
    if (transactions.some(beginsUndoStep)) undo.stopCapturing()
    writers.during(transactions, () => view.update(transactions))
    // Text typed after a format command is a separate undo step.
    if (transactions.some((change) => change.isUserEvent('input.format'))) undo.stopCapturing()
  }

  function sendUpdate(update: Uint8Array, origin: unknown): void {
    if (origin === FROM_OTHERS || origin === FROM_APP) return
    send({ type: 'update', update: base64OfBytes(update) })
  }

  function insertFiles(files: PastedFile[] | Promise<PastedFile[]>): void {
    const place = Y.relativePositionToJSON(placeOfCaret(view))
    const sendWhenRead = async () => send({ type: 'paste', place, files: await files })
    pasted = Promise.allSettled([pasted, sendWhenRead()])
  }

  function storeFiles(files: FileInPastedText[], insertText: () => void): void {
    if (files.length > 0) send({ type: 'expect-files', files: files.map(withoutData) })
    insertText()
    if (files.length > 0) send({ type: 'store-files', files })
  }

  function receive(message: NoteMessage): void {
    readComposed(view)
    if (head) readComposed(head.title)
    switch (message.type) {
      case 'update':
        runAfterComposing(() => applyUpdate(message.update, FROM_OTHERS))
        break
      case 'local-update':
        undo.stopCapturing()
        followEnd(view, () => applyUpdate(message.update, FROM_APP))
        undo.stopCapturing()
        break
      case 'awareness':
        applyAwarenessUpdate(awareness, bytesOfBase64(message.update), FROM_OTHERS)
        break
      case 'read-only':
        for (const changed of [view, head?.title]) {
          changed?.dispatch({ effects: writable.reconfigure(mayWrite(!message.readOnly)) })
        }
        break
      case 'date-line':
        if (head) head.date.textContent = message.dateLine
        break
      case 'read':
        setTimeout(async () => {
          await pasted
          reports.report()
          send({ type: 'read-result', requestId: message.requestId })
        }, KEY_DELAY_MS)
        break
      case 'scroll':
        returnToPlace(view, message.place)
        break
      case 'focus':
        if (message.atEnd) atEnd.begin()
        else focusWhereRead(view)
        field.begin()
        break
      case 'letter':
        field.addLetter(message.letter)
        break
      case 'typed-before':
        atEnd.addEarlierLetters(message)
        break
      case 'pasted-before':
        pasteAgain(view, message)
        break
      case 'blur':
        // This can also be the title or a table cell.
        if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
        field.end()
        break
      case 'select': {
        if (message.place !== undefined && !isCaretLeftAt(message.place, message.end)) break
        const within = (offset: number) => Math.min(offset, view.state.doc.length)
        const selection = { anchor: within(message.start), head: within(message.end) }
        view.dispatch({ selection, scrollIntoView: true })
        view.focus()
        break
      }
      case 'show':
        showRange(view, message)
        break
      case 'keyboard': {
        const without = EditorView.contentAttributes.of({ inputmode: 'none' })
        view.dispatch({ effects: keyboard.reconfigure(message.isWanted ? [] : without) })
        // The keyboard is hidden while the format panel is open.
        leadTabToPanel(view, !message.isWanted)
        break
      }
      case 'command':
        // During a word that is being composed, "Undo" would make WebKit write the rest of it over the text that follows.
        if (isInWebKit()) runAfterComposing(() => format(message.id))
        else format(message.id)
        break
      case 'link':
        if (!isOutsideText(view)) setLink(view, message)
        break
      case 'decorations':
        view.dispatch({ effects: setWordDecorations.of(message.specs) })
        break
      case 'changed-lines':
        view.dispatch({ effects: setChangedLines.of(message.lines) })
        break
      case 'sections':
        above.show(message.sections.filter(({ isBefore }) => isBefore))
        below.show(message.sections.filter(({ isBefore }) => !isBefore))
        view.requestMeasure()
        break
      case 'files':
        view.dispatch({ effects: setFiles.of(message.files) })
        break
      case 'picture':
        view.dispatch({ effects: setPicture.of(message) })
        break
      case 'presentation':
        document.documentElement.style.setProperty('--covered', `${message.paddingBottom}px`)
        document.documentElement.classList.toggle('hides-empty-title', message.hidesEmptyTitle)
        view.dispatch({ effects: covered.reconfigure(coveredBy(message)) })
        keepCaretInSight()
        reports.reportSoon()
    }
  }

  /**
   * Whether the person hasn't moved the caret away from `place`, which is null if the caret wasn't placed yet. The text
   * that the app has just inserted there, up to `end`, can have taken the caret along (`caretBehindOthers`).
   */
  function isCaretLeftAt(place: Record<string, unknown> | null, end: number): boolean {
    if (place === null) return !reports.isCaretPlaced()
    const { head } = view.state.selection.main
    const start = offsetOf(view, Y.createRelativePositionFromJSON(place))
    return start !== undefined && start <= head && head <= end
  }

  /**
   * Applies changes from the app. If they change the selected text while the editor isn't focused, clears the
   * selection, because the person can't see it.
   */
  function applyUpdate(update: string, origin: unknown): void {
    const selectedText = () => {
      const { from, to } = view.state.selection.main
      return view.state.sliceDoc(from, to)
    }
    const before = selectedText()
    keepCellOpen(view, () => Y.applyUpdate(noteDocument, bytesOfBase64(update), origin))
    keepLinesInPlace()
    if (view.hasFocus || selectedText() === before) return
    view.dispatch({ selection: { anchor: view.state.selection.main.head } })
  }

  /**
   * Scrolls by the height of lines that others have added or deleted above. The editor only does that when something
   * wants to measure it, and no longer knows the height after the next change. So this measures immediately.
   */
  function keepLinesInPlace(): void {
    view.requestMeasure({ read: () => null })
    view.elementAtHeight(0)
  }

  function format(command: FormatCommand): void {
    if (view.state.readOnly) return
    if (command === 'history.undo') undo.undo()
    else if (command === 'history.redo') undo.redo()
    else if (!isOutsideText(view)) {
      const wasInSight = isCaretInSight(view)
      runFormat(view, command)
      // If the caret were left out of sight, for example below the format panel, `focusWhereRead` would move it.
      if (wasInSight || view.state.selection.main.empty) scrollToCaret(view)
    }
  }

  /** Removes the note from the page, but keeps its caret and undo history. */
  function leave(): void {
    view.dom.remove()
  }

  return {
    noteId: message.noteId,
    receive,
    leave,
    goOn: field.goOn,
    takeKeys: field.takeKeys,

    comeBack(message: OpenMessage): void {
      const state = bytesOfBase64(message.state)
      Y.applyUpdate(noteDocument, state, FROM_OTHERS)
      // Changes made while the page was removing the note never reached the app. All later changes depend on them, so
      // send them now.
      const stateVector = Y.encodeStateVectorFromUpdate(state)
      const unsent = missingUpdate(noteDocument, { stateVector, update: state })
      if (unsent) send({ type: 'update', update: base64OfBytes(unsent) })
      receive({ type: 'read-only', readOnly: message.readOnly })
      receive({ type: 'keyboard', isWanted: true })
      view.dispatch({ effects: [setChangedLines.of([]), forgetAbsentPictures.of(null)] })
      // Send everything again: the app has forgotten it, and others no longer see the person's caret.
      reports.startAgain()
      awareness.setLocalState(awareness.getLocalState())
      enter(message)
    },

    /** Returns what is needed to undo changes after the note is opened again. */
    close(): NoteHistory {
      leave()
      head?.title.destroy()
      view.destroy()
      awareness.destroy()
      writers.stop()
      noteDocument.off('update', sendUpdate)
      stopShowingUndoneText()
      return history
    },
  }
}

/** Read out by screen readers after the name of the text. */
const namesOfKeys = (): Record<string, string> =>
  mayHaveKeyboard()
    ? { 'aria-description': `Alt+Enter opens a link or file, ${TICK_KEYS} ticks a checkbox` }
    : {}

const withoutData = ({ data, ...file }: FileInPastedText): ExpectedFile => file
