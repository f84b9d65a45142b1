import type { Ref } from 'react'

export type EditorFrameHandle = {
  /** Sends an envelope, as JSON, to the page. */
  post(envelope: string): void
  /** Makes way for a page that is about to take the caret, where its own word isn't enough. */
  giveFocus?(): void
}

export type EditorFrameProps = {
  ref: Ref<EditorFrameHandle>
  /** Nobody sees the page now, so in browsers the Tab key passes it by. */
  isHidden?: boolean
  /** An envelope from the page, on phones as JSON. The first one says that it is ready. */
  onEnvelope(envelope: unknown): void
}
