import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { OpenOptions, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { NoteText } from './noteText'
import { PAGE, WRITER } from './origins'
import { isNoteUpdate } from './pageUpdate'

type Options = {
  /** Identifies this opening of the note in messages to the editor page. */
  id: string
  text: NoteText
  onOutgoing(message: PhoneMessage): void
}

/** For this long after the last character, other people still see that the person is typing. */
const TYPING_SHOWS_MS = 2500

/** Connects a note's document with its copy in the editor page. */
export class PhoneNoteLink {
  readonly id: string
  readonly #document: Y.Doc
  readonly #options: Options
  /** Who has the note open on any device, and where their carets are. */
  readonly #awareness: Awareness | null
  /** Only the person's own caret, as the page reports it. */
  readonly #pageAwareness = new Awareness(new Y.Doc())
  readonly #stopListening: () => void
  #mayType: boolean
  #isClosed = false
  /** While the page draws the note, messages for it are held back. */
  #isOpening = false
  #held: PhoneMessage[] = []
  /** Set while others see that the person is typing. */
  #typing: ReturnType<typeof setTimeout> | undefined

  constructor(options: Options) {
    const { id, text } = options
    if (!text.doc) throw new Error('This note is not ready to open yet.')
    this.#options = options
    this.id = id
    this.#document = text.doc
    this.#awareness = text.awareness ?? null
    this.#mayType = text.getSnapshot().status.editable
    this.#pageAwareness.setLocalState(null)

    this.#document.on('update', this.#sendChange)
    this.#awareness?.on('update', this.#sendPresence)
    this.#pageAwareness.on('change', this.#shareOwnPresence)
    this.#stopListening = text.subscribe(() => this.#updateAccess())
  }

  /** Changes made before the page has drawn the note are held back until `sendHeld` is called. */
  open({ readOnly, ...options }: OpenOptions & { readOnly: boolean }): void {
    this.#isOpening = true
    this.#held = []
    // People who only read the note are shown as present too.
    if (this.#awareness?.getLocalState() === null) this.#awareness.setLocalState({})
    const state = base64OfBytes(Y.encodeStateAsUpdate(this.#document))
    const mode = { readOnly: readOnly || !this.#mayType }
    this.#post({ type: 'open', noteId: this.#options.text.noteId, state, ...mode, ...options })
  }

  sendHeld(): void {
    if (this.#isClosed || this.#isOpening) return
    const waiting = this.#held
    this.#held = []
    for (const message of waiting) this.#post(message)
    const people = [...(this.#awareness?.getStates().keys() ?? [])]
    this.#sendPresenceOf(people)
  }

  /** Returns false and changes nothing if the message's content is invalid or if it comes after `destroy`. */
  receive(message: PageMessage): boolean {
    if (this.#isClosed) return false
    switch (message.type) {
      case 'update': {
        const update = bytesOfBase64(message.update)
        if (!isNoteUpdate(update)) return false
        // Text typed before the page knew that the note is read-only is kept, so that nobody loses it.
        if (!this.#mayType) this.#send({ type: 'read-only', readOnly: true })
        Y.applyUpdate(this.#document, update, PAGE)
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
        if (message.noteId !== this.#options.text.noteId) return false
        this.#isOpening = false
        return true
      default:
        return true
    }
  }

  async flush(): Promise<void> {
    if (!this.#isClosed) await this.#options.text.flushLocal()
  }

  destroy(): void {
    if (this.#isClosed) return
    this.#isClosed = true
    this.#stopListening()
    this.#document.off('update', this.#sendChange)
    this.#awareness?.off('update', this.#sendPresence)
    this.#pageAwareness.off('change', this.#shareOwnPresence)
    clearTimeout(this.#typing)
    this.#awareness?.setLocalState(null)
    this.#pageAwareness.doc.destroy()
  }

  #post(message: PhoneMessage): void {
    this.#options.onOutgoing(message)
  }

  #send(message: PhoneMessage): void {
    if (this.#isOpening || this.#held.length > 0) this.#held.push(message)
    else this.#post(message)
  }

  #sendChange = (change: Uint8Array, origin: unknown) => {
    if (origin === PAGE) return
    const update = base64OfBytes(change)
    this.#send({ type: origin === WRITER ? 'local-update' : 'update', update })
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
    if (text.doc !== this.#document) return
    const { editable } = text.getSnapshot().status
    if (editable === this.#mayType) return
    this.#mayType = editable
    this.#send({ type: 'read-only', readOnly: !editable })
  }
}
