import type { Ref } from 'react'

export type EditorFrameHandle = {
  /** Sends a JSON envelope to the page. */
  post(envelope: string): void
  /** Prepares the page to take the focus, on platforms where it can't do that by itself. */
  giveFocus?(): void
}

export type EditorFrameProps = {
  ref: Ref<EditorFrameHandle>
  /** Whether the page is hidden. In browsers, the Tab key then skips it. */
  isHidden?: boolean
  /** Called with each envelope from the page, which is JSON on phones. The first one says that the page is ready. */
  onEnvelope(envelope: unknown): void
}
