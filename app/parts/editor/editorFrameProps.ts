import type { Ref } from 'react'

export type EditorFrameHandle = {
  post(envelope: string): void
  /**
   * Called before the page focuses its text. Otherwise, Android wouldn't open the keyboard, and in browsers, keys pressed
   * until then would go to the control that had the focus.
   */
  giveFocus?(): void
  /** Called when the page's text loses the focus. In browsers, the page would still receive all keys. */
  takeFocus?(): void
}

export type EditorFrameProps = {
  ref: Ref<EditorFrameHandle>
  /** Only used in browsers, to keep the focus out of a hidden page. */
  isHidden?: boolean
  /** `envelope` is a JSON string on phones, and an object in browsers. */
  onEnvelope(envelope: unknown): void
  /** Called in browsers for each letter that was typed for the page, but arrived in the app. */
  onLetter?(letter: string): void
}
