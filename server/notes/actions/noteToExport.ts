import { replaceFiles } from '@fendles/core/files/fileLinks'
import type { Block } from '@fendles/core/note-text/document'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import type { NoteToExport } from './exportedNote'

type ExportedFile = NoteToExport['files'][number]
type NoteFile = Omit<ExportedFile, 'path'> & {
  /** Null if the file is missing. */
  path: string | null
}

/** A note as it is sent to the export thread, which does the slow conversions. */
export type NoteForExportThread = Omit<NoteToExport, 'content' | 'files'> & {
  /** Markdown, or the parts of a page that isn't a note, such as the shopping list. */
  content: string | readonly Block[][]
  files: readonly NoteFile[]
}

export function noteToExport({ content, files, ...note }: NoteForExportThread): NoteToExport {
  const missing = new Set(files.filter(({ path }) => path === null).map(({ id }) => id))
  return {
    ...note,
    content: withoutMissing(typeof content === 'string' ? content : textOf(content), missing),
    files: files.flatMap(({ path, ...file }) => (path === null ? [] : { ...file, path })),
  }
}

function textOf(parts: readonly Block[][]): string {
  const texts = parts.map((blocks) => serializeMarkdown({ blocks }))
  return texts.filter(Boolean).join('\n\n')
}

function withoutMissing(text: string, missing: ReadonlySet<string>): string {
  if (missing.size === 0) return text
  return replaceFiles(text, ({ id, caption, rawText }) =>
    id !== null && missing.has(id) ? caption || 'File' : rawText,
  )
}
