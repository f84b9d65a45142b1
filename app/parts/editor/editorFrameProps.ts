import type { Ref } from 'react'

export type EditorFrameHandle = {
  post(envelope: string): void
  /** Prepares the page to take the focus, on platforms where it can't do that by itself. */
  giveFocus?(): void
}

export type EditorFrameProps = {
  ref: Ref<EditorFrameHandle>
  /** In browsers, the Tab key skips a hidden page. */
  isHidden?: boolean
  /** On phones, the envelope is a JSON string. */
  onEnvelope(envelope: unknown): void
}
