import { EditorView, WidgetType } from '@codemirror/view'
import { stripInlineMarkdown } from '@fendles/core/note-text/plainText'
import { type Marker, styledPartsBetween } from './styledParts'

/** Draws a bullet, number or checkbox in place of its Markdown. */
export class MarkerWidget extends WidgetType {
  constructor(
    readonly marker: Marker,
    /** The text after a checkbox. */
    readonly words = '',
  ) {
    super()
  }

  override eq(other: MarkerWidget): boolean {
    return this.#looksLike(other) && other.words === this.words
  }

  /** Reuses a checkbox's element while its text is being typed. */
  override updateDOM(element: HTMLElement, _view: EditorView, before: this): boolean {
    if (!this.#looksLike(before)) return false
    nameBox(element, this.words)
    return true
  }

  #looksLike({ marker }: MarkerWidget): boolean {
    return JSON.stringify(marker) === JSON.stringify(this.marker)
  }

  override toDOM(view: EditorView): HTMLElement {
    const { marker, words } = this
    const element = document.createElement('span')
    element.className = `marker ${marker.kind}`
    if (marker.kind === 'number') element.textContent = marker.text
    if (marker.kind === 'box') {
      makeBox(element, { checked: marker.checked, view })
      nameBox(element, words)
    }
    return element
  }

  /** The checkbox handles its own events. Tapping a bullet places the caret next to it. */
  override ignoreEvent(): boolean {
    return this.marker.kind === 'box'
  }
}

function makeBox(
  element: HTMLElement,
  { checked, view }: { checked: boolean; view: EditorView },
): void {
  element.role = 'checkbox'
  if (mayHaveKeyboard()) element.title = TICK_KEYS
  element.ariaChecked = String(checked)
  element.append(document.createElement('i'))
  // Keeps the focus in the editor, so that the keyboard stays open.
  element.addEventListener('mousedown', (event) => event.preventDefault())
  element.addEventListener('click', () => tick(view, view.posAtDOM(element)))
}

function nameBox(element: HTMLElement, words: string): void {
  element.ariaLabel = stripInlineMarkdown(words).trim() || 'Done'
}

/** The keys that tick the checkbox on the caret's line. CodeMirror's "Mod" is another key on Apple's devices. */
export const TICK_KEYS = /Mac|iP/.test(navigator.platform) ? 'Command+Enter' : 'Ctrl+Enter'

/** Most devices that can't hover are phones. There, screen readers shouldn't name keys. */
export const mayHaveKeyboard = () => matchMedia('(hover: hover)').matches

/** Ticks or unticks the checkbox on this position's line, if there is one. */
export function tick(view: EditorView, at: number): void {
  if (view.state.readOnly) return
  for (const part of styledPartsBetween(view.state, { from: at, to: at })) {
    if (part.kind !== 'marker' || part.marker.kind !== 'box') continue
    const from = part.from + view.state.sliceDoc(part.from, part.to).indexOf('[') + 1
    const { checked } = part.marker
    view.dispatch({
      changes: { from, to: from + 1, insert: checked ? ' ' : 'x' },
      // Screen readers only notice this themselves if the checkbox has the focus.
      effects: EditorView.announce.of(checked ? 'Not ticked' : 'Ticked'),
      userEvent: 'input.tick',
    })
    return
  }
}

/** Shows `*` instead of `\*`, and a space instead of `&#32;`. */
export class CharacterWidget extends WidgetType {
  constructor(readonly character: string) {
    super()
  }

  override eq({ character }: CharacterWidget): boolean {
    return character === this.character
  }

  override toDOM(): HTMLElement {
    const element = document.createElement('span')
    element.textContent = this.character
    return element
  }
}

/** Pictures from other sites aren't loaded, because that would tell the site who reads the note. They are links instead. */
export class PictureCaptionWidget extends WidgetType {
  constructor(
    readonly caption: string,
    readonly address: string,
  ) {
    super()
  }

  override eq({ caption, address }: PictureCaptionWidget): boolean {
    return caption === this.caption && address === this.address
  }

  override toDOM({ state }: EditorView): HTMLElement {
    const element = document.createElement('span')
    element.className = 'picture'
    element.role = 'link'
    if (state.readOnly) element.tabIndex = 0
    element.textContent = this.caption || 'Picture'
    element.dataset.href = this.address
    return element
  }

  override ignoreEvent(): boolean {
    return false
  }
}
