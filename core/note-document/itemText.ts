import * as Y from 'yjs'

/** The text of a part of a document. Empty once Yjs has forgotten the letters of deleted text. */
export function itemText({ content }: Y.Item): string {
  return content instanceof Y.ContentString ? content.str : ''
}
