import { fileLink } from '@fendles/core/files/fileLinks'
import type { Block, ImageNode, LinkNode } from '@fendles/core/note-text/document'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { insertNoteBlocks, type NoteInsertion } from './insertNoteBlocks'

export type SavedFile = {
  id: string
  kind: 'image' | 'file'
  caption?: string
}

export function insertNoteFiles(
  body: string,
  at: number,
  files: readonly SavedFile[],
): NoteInsertion {
  if (files.some(({ id }) => !id)) throw new Error('A file has no saved id.')
  const blocks = files.map(fileBlock)
  // An empty note needs a line to write on below the files. In other notes, `insertNoteBlocks` adds one if needed.
  if (body === '' && files.length > 0) blocks.push({ type: 'paragraph', children: [] })
  return insertNoteBlocks(body, at, blocks)
}

export function fileMarkdown(file: SavedFile): string {
  return serializeMarkdown({ blocks: [fileBlock(file)] })
}

function fileBlock(file: SavedFile): Block {
  return { type: 'paragraph', children: [fileNode(file)] }
}

function fileNode({ id, kind, caption = '' }: SavedFile): ImageNode | LinkNode {
  const address = fileLink(id)
  if (kind === 'image') return { type: 'image', src: address, alt: caption }
  return { type: 'link', href: address, children: [{ type: 'text', text: caption || 'File' }] }
}
