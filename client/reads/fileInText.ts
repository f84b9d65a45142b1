import { FILE_LINK } from '@fendles/core/files/fileLinks'

/** Whether the saved words of a note have a file among them. The names are our own SQL. */
export const isInTextSql = (fileId: string, noteId: string, notes = 'items') => `EXISTS (
  SELECT 1 FROM ${notes} WHERE id = ${noteId} AND instr(content, '${FILE_LINK}' || ${fileId}) > 0)`

/** The same as `isInNote` says of a file that was read. */
export const isInNoteSql = (fileId: string, noteId: string) =>
  `(display_inline IS NOT 1 OR ${isInTextSql(fileId, noteId)})`
