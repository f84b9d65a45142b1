import type { PageSection, ShownSection } from '@fendles/core/editor-messages/pageSections'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { isSameValue } from '@fendles/core/values/isSameValue'

/** The note's text and everything that can be around it, in the order of the page. */
const PAGE_ORDER = [
  'fendles',
  /** Suggests another fendle. */
  'alsoFits',
  'sharing',
  /** Offers to restore what was deleted together with the note. */
  'restoreReview',
  /** Shared fendles that the person has left, but on which others still see the note. */
  'leftFendles',
  'keptText',
  'text',
  'recording',
  /** Offers to undo an automatic change of the text. */
  'textChange',
  'files',
] as const
const TEXT_ORDER = PAGE_ORDER.indexOf('text')

type Entry = { placed: ShownSection; order: number; onPress(key: string): void }

export type SectionPlacing = {
  section: PageSection
  name: Exclude<(typeof PAGE_ORDER)[number], 'text'>
  /**
   * Called with the key of the tag, button or file that was pressed. After a long press on a file, the key begins with
   * `LONG_PRESS_PREFIX`.
   */
  onPress(key: string): void
}

/** The sections that React components have added to a note's page. */
export class NotePageSections {
  readonly #entries = new Map<string, Entry>()
  readonly #placed = createObservableValue<ShownSection[]>([])

  getSnapshot = this.#placed.get
  subscribe = this.#placed.subscribe

  put(id: string, { section, name, onPress }: SectionPlacing): void {
    const previous = this.#entries.get(id)
    const order = PAGE_ORDER.indexOf(name)
    const placed = { id, section, isBefore: order < TEXT_ORDER }
    this.#entries.set(id, { placed, order, onPress })
    const isSame = previous?.order === order && isSameValue(previous.placed, placed)
    if (!isSame) this.#publish()
  }

  remove(id: string): void {
    if (this.#entries.delete(id)) this.#publish()
  }

  /** The section may have been removed in the meantime. */
  press(id: string, key: string): void {
    this.#entries.get(id)?.onPress(key)
  }

  #publish(): void {
    const entries = [...this.#entries.values()].sort(
      (a, b) => a.order - b.order || compareTexts(a.placed.id, b.placed.id),
    )
    this.#placed.set(entries.map(({ placed }) => placed))
  }
}
