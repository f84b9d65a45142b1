import { type PageMessage, parsePageMessage } from '@fendles/core/editor-messages/pageMessages'
import type {
  Envelope,
  OpenOptions,
  PhoneMessage,
} from '@fendles/core/editor-messages/phoneMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { planMerge } from '@fendles/core/text-merge/merge'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import type { Notices } from '@fendles/core/text-merge/three-way/notices'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import { NoteRange, type NoteRangeOptions } from './NoteRange'
import type { NoteText, TextName } from './noteText'
import { OwnChanges } from './OwnChanges'
import { KEPT_WRITER, PAGE, WRITER } from './origins'
import { isNoteUpdate } from './pageUpdate'
import { separatorsFor } from './separators'

type Options = {
  /** Identifies this opening of the note in messages to the editor page. */
  id: string
  text: NoteText
  onOutgoing(envelope: Envelope<PhoneMessage>): void
  onMessage?(message: PageMessage): void
}

type EditOptions = {
  text?: TextName
  /** The text that the edits replace. If it has changed, nothing is edited. */
  expect?: string
  /** Whether `discardOwnChanges` undoes the change. True by default. */
  discardable?: boolean
}

/** For this long after the last character, other people still see that the person is typing. */
const TYPING_SHOWS_MS = 2500

/** Connects a note's document with its copy in the editor page. */
export class PhoneNoteLink {
  readonly id: string
  readonly noteId: NoteId
  readonly document: Y.Doc
  readonly #options: Options
  readonly #awareness: Awareness | null
  readonly #pageAwareness = new Awareness(new Y.Doc())
  readonly #clocksWhenOpened: ReadonlyMap<number, number>
  readonly #ownText: OwnChanges
  readonly #ownTitles: OwnChanges
  readonly #stopListening: () => void
  #mayType: boolean
  #isClosed = false
  /** While the page draws the note, messages for it are held back. */
  #isOpening = false
  #held: PhoneMessage[] = []
  /** Set while others see that the person is typing. */
  #typing: ReturnType<typeof setTimeout> | undefined
  /** The last title set with `replace`. `discardOwnChanges` only restores the old title if this one is unchanged. */
  #writtenTitle: string | null = null

  constructor(options: Options) {
    const { id, text } = options
    if (!text.doc) throw new Error('This note is not ready to open yet.')
    this.#options = options
    this.id = id
    this.noteId = text.noteId
    this.document = text.doc
    this.#awareness = text.awareness ?? null
    this.#mayType = text.getSnapshot().status.editable
    this.#clocksWhenOpened = Y.decodeStateVector(Y.encodeStateVector(text.doc))
    this.#ownText = new OwnChanges(text.doc, this.#text('body'))
    this.#ownTitles = new OwnChanges(text.doc, this.#text('title'))
    this.#pageAwareness.setLocalState(null)

    this.document.on('update', this.#sendChange)
    this.#awareness?.on('update', this.#sendPresence)
    this.#pageAwareness.on('change', this.#shareOwnPresence)
    this.#stopListening = text.subscribe(() => this.#updateAccess())
  }

  get body(): string {
    return this.#text('body').toString()
  }

  get title(): string {
    return this.#text('title').toString()
  }

  get editable(): boolean {
    return this.#mayType
  }

  /** Changes made before the page has drawn the note are held back until `sendHeld` is called. */
  open({ readOnly, ...options }: OpenOptions & { readOnly: boolean }): void {
    this.#isOpening = true
    this.#held = []
    // People who only read the note are shown as present too.
    if (this.#awareness?.getLocalState() === null) this.#awareness.setLocalState({})
    const state = base64OfBytes(Y.encodeStateAsUpdate(this.document))
    const mode = { readOnly: readOnly || !this.#mayType }
    this.#post({ type: 'open', noteId: this.noteId, state, ...mode, ...options })
  }

  sendHeld(): void {
    if (this.#isClosed || this.#isOpening) return
    const waiting = this.#held
    this.#held = []
    for (const message of waiting) this.#post(message)
    const people = [...(this.#awareness?.getStates().keys() ?? [])]
    this.#sendPresenceOf(people)
  }

  /**
   * Returns false and changes nothing if the message is invalid, belongs to another session or comes after `destroy`.
   */
  receive(envelope: Envelope<unknown>): boolean {
    if (this.#isClosed || envelope.sessionId !== this.id) return false
    const message = parsePageMessage(envelope.message)
    if (!message || !this.#apply(message)) return false
    this.#options.onMessage?.(message)
    return true
  }

  #apply(message: PageMessage): boolean {
    switch (message.type) {
      case 'update': {
        const update = bytesOfBase64(message.update)
        if (!isNoteUpdate(update)) return false
        if (!this.#mayType) this.#send({ type: 'read-only', readOnly: true })
        Y.applyUpdate(this.document, update, PAGE)
        this.#showTyping()
        return true
      }
      case 'awareness':
        try {
          applyAwarenessUpdate(this.#pageAwareness, bytesOfBase64(message.update), PAGE)
          return true
        } catch {
          return false
        }
      case 'drawn':
        if (message.noteId !== this.noteId) return false
        this.#isOpening = false
        return true
      default:
        return true
    }
  }

  /**
   * Returns false if the note can't be changed now, an edit is outside the text, or the text isn't what `expect` says.
   */
  edit(edits: readonly TextEdit[], options: EditOptions = {}): boolean {
    const { text = 'body', expect, discardable = true } = options
    const target = this.#text(text)
    if (!this.#mayWrite() || !edits.every((edit) => isWithin(target.length, edit))) return false
    const current = target.toString()
    const replaced = edits.map(({ from, to }) => current.slice(from, to)).join('')
    if (expect !== undefined && replaced !== expect) return false
    if (edits.length === 0) return true
    // If two edits are at the same offset, the later one in the list comes first in the text.
    const inOrder = edits.toReversed().toSorted((one, other) => one.from - other.from)
    editText(target, inOrder, discardable ? WRITER : KEPT_WRITER)
    return true
  }

  replace(wanted: string, text: TextName = 'body', { discardable = true } = {}): boolean {
    const edits = diffToEdits(this.#text(text).toString(), wanted)
    if (edits.length === 0) return true
    const isDone = this.edit(edits, { text, discardable })
    if (isDone && discardable && text === 'title') this.#writtenTitle = wanted
    return isDone
  }

  /** Merges the changes between `base` and `wanted` into the current text. */
  merge(base: string, wanted: string, options: { text?: TextName; notices?: Notices } = {}) {
    if (!this.#mayWrite()) return { ok: false, changed: false, keptBoth: false }
    const target = this.#text(options.text ?? 'body')
    const plan = planMerge(base, target.toString(), wanted, options.notices)
    editText(target, plan.edits, WRITER)
    const keptBoth = plan.keptBoth > 0 || plan.keptOther > 0
    return { ok: true, changed: plan.edits.length > 0, keptBoth }
  }

  openRange(options: NoteRangeOptions = {}): NoteRange {
    return new NoteRange(this.document, () => this.#mayWrite(), options)
  }

  /**
   * Undoes what the person has changed in the body since opening the note, and a title set with `replace`. Other
   * people's changes stay.
   */
  discardOwnChanges(): boolean {
    if (!this.#mayWrite()) return false
    const before = Y.getState(this.document.store, this.document.clientID)
    this.#ownText.takeBack()
    const body = this.#text('body')
    editText(body, separatorsFor(body, { before, opened: this.#clocksWhenOpened }), KEPT_WRITER)

    if (this.#writtenTitle === this.title) this.#ownTitles.takeBack()
    else this.#ownTitles.forget()
    this.#writtenTitle = null
    return true
  }

  async flush(): Promise<void> {
    if (!this.#isClosed) await this.#options.text.flushLocal()
  }

  destroy(): void {
    if (this.#isClosed) return
    this.#isClosed = true
    this.#stopListening()
    this.#ownText.destroy()
    this.#ownTitles.destroy()
    this.document.off('update', this.#sendChange)
    this.#awareness?.off('update', this.#sendPresence)
    this.#pageAwareness.off('change', this.#shareOwnPresence)
    clearTimeout(this.#typing)
    this.#awareness?.setLocalState(null)
    this.#pageAwareness.doc.destroy()
  }

  #text(name: TextName): Y.Text {
    return this.document.getText(name)
  }

  #mayWrite(): boolean {
    return !this.#isClosed && this.#mayType
  }

  #post(message: PhoneMessage): void {
    this.#options.onOutgoing({ sessionId: this.id, message })
  }

  #send(message: PhoneMessage): void {
    if (this.#isOpening || this.#held.length > 0) this.#held.push(message)
    else this.#post(message)
  }

  #sendChange = (change: Uint8Array, origin: unknown) => {
    if (origin === PAGE) return
    const isForPerson = origin === WRITER || origin === KEPT_WRITER
    const update = base64OfBytes(change)
    this.#send({ type: isForPerson ? 'local-update' : 'update', update })
  }

  #sendPresence = ({
    added,
    updated,
    removed,
  }: Record<'added' | 'updated' | 'removed', number[]>) =>
    this.#sendPresenceOf([...added, ...updated, ...removed])

  #sendPresenceOf(people: readonly number[]): void {
    const awareness = this.#awareness
    const others = people.filter((person) => person !== awareness?.clientID)
    if (!awareness || others.length === 0) return
    this.#send({
      type: 'awareness',
      update: base64OfBytes(encodeAwarenessUpdate(awareness, others)),
    })
  }

  /** Copies the person's caret from the page to the phone's `Awareness`, which other people receive. */
  #shareOwnPresence = () => {
    const state = [...this.#pageAwareness.getStates().values()].at(-1)
    const typing = this.#typing !== undefined && { typing: true }
    this.#awareness?.setLocalState({ ...state, ...typing })
  }

  #showTyping(): void {
    const wasTyping = this.#typing !== undefined
    clearTimeout(this.#typing)
    this.#typing = setTimeout(() => {
      this.#typing = undefined
      this.#shareOwnPresence()
    }, TYPING_SHOWS_MS)
    if (!wasTyping) this.#shareOwnPresence()
  }

  #updateAccess(): void {
    const { text } = this.#options
    // The text has a new document. The screen will open the note again with that document.
    if (text.doc !== this.document) return
    const { editable } = text.getSnapshot().status
    if (editable === this.#mayType) return
    this.#mayType = editable
    this.#send({ type: 'read-only', readOnly: !editable })
  }
}

function isWithin(length: number, { from, to }: TextEdit): boolean {
  return Number.isInteger(from) && Number.isInteger(to) && 0 <= from && from <= to && to <= length
}
