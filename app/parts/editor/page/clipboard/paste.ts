import type { EditorState, Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import type { FileInPastedText, PastedFile } from '@fendles/core/editor-messages/pageMessages'
import type { PastedText } from '@fendles/core/editor-messages/phoneMessages'
import { editsToRelinkFiles, replaceFiles } from '@fendles/core/files/fileLinks'
import { keepBackslashes } from '@fendles/core/import/escapeBackslashes'
import type { Block } from '@fendles/core/note-text/document'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { base64OfBytes } from '@fendles/core/values/base64'
import { isFileHere } from '../filesInText'
import { isInCode } from '../noteBlocks'
import { linkSelected } from '../setLink'
import { markdownIn } from './clipboardContent'
import { insertBlocks, insertFromNote, insertWords } from './insertPasted'
import { readPastedHtml } from './pastedHtml'

/** Sends files to the app, which inserts them where the caret is now. Reading them takes a moment. */
type InsertFiles = (files: PastedFile[] | Promise<PastedFile[]>) => void

type FilesInApp = {
  insertFiles: InsertFiles
  /** Has the app store files while `insertText` inserts the text that links to them. */
  storeFiles(files: FileInPastedText[], insertText: () => void): void
}

/** Pastes text as clean Markdown. */
export function pasting({ insertFiles, storeFiles }: FilesInApp): Extension {
  const dropping = EditorView.clipboardInputFilter.of(textFromElsewhere)
  const handlers = EditorView.domEventHandlers({
    paste(event, view) {
      const data = event.clipboardData
      if (!data || view.state.readOnly) return false
      const isCode = isInCode(view.state, view.state.selection.main.from)
      const rawHtml = data.getData('text/html')
      const noteMarkdown = markdownIn(rawHtml)
      const html = readPastedHtml(noteMarkdown === null ? textFromElsewhere(rawHtml) : '')
      const files = [...data.files]
      // Word processors add a picture of the copied text, which is ignored.
      if (!html.hasText && html.pictures.length + files.length > 0) {
        event.preventDefault()
        insertFiles(html.pictures.length > 0 ? html.pictures : readFiles(files))
        return true
      }
      const isFromNote = noteMarkdown !== null && !isCode
      const text = isFromNote ? noteMarkdown : textFromElsewhere(data.getData('text/plain'))
      if (html.blocks.length === 0 && text === '') return false
      event.preventDefault()
      if (isCode) {
        insertWords(view, text)
        return true
      }
      if (linkSelected(view, text)) return true
      const code = codeIn(data, text)
      const blocks = code ? [code] : html.blocks
      const { markdown, copies } = withCopiedFiles(text, view.state)
      storeFiles([...html.pictures, ...copies], () => {
        if (isFromNote) insertFromNote(view, markdown)
        else if (blocks.length === 0 || isSourceText(rawHtml, blocks)) {
          insertWords(view, keepBackslashes(markdown))
        } else insertBlocks(view, blocks, text)
      })
      return true
    },
  })
  return [dropping, handlers]
}

/** Replaces text that another field took without its formatting and links. */
export function pasteAgain(view: EditorView, { html, text }: PastedText): void {
  const words = text.replaceAll('\r\n', '\n')
  const from = view.state.sliceDoc().lastIndexOf(words)
  if (from < 0) return
  const lengthAfterCaret = view.state.doc.length - view.state.selection.main.head
  view.dispatch({ selection: { anchor: from, head: from + words.length } })
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/html', html)
  clipboardData.setData('text/plain', text)
  pasteInto(view, clipboardData)
  view.dispatch({ selection: { anchor: Math.max(0, view.state.doc.length - lengthAfterCaret) } })
}

/** Pastes as if the person had done it there. */
export function pasteInto(view: EditorView, clipboardData: DataTransfer | null): void {
  const event = new ClipboardEvent('paste', { bubbles: true, cancelable: true })
  // Firefox would ignore it in the constructor, so selected text would be replaced with nothing.
  Object.defineProperty(event, 'clipboardData', { value: clipboardData })
  view.contentDOM.dispatchEvent(event)
}

/** Handles files dropped anywhere on the page. Otherwise the browser would open them instead of the page. */
export function handleDroppedFiles(view: EditorView, insertFiles: InsertFiles): void {
  const page = view.dom
  page.addEventListener('dragover', (event) => {
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault()
  })
  page.addEventListener(
    'drop',
    (event) => {
      const files = [...(event.dataTransfer?.files ?? [])]
      if (files.length === 0) return
      event.preventDefault()
      // Otherwise the editor would insert the contents of the files.
      event.stopPropagation()
      if (view.state.readOnly) return
      const at = view.posAtCoords({ x: event.clientX, y: event.clientY }, false)
      view.dispatch({ selection: { anchor: at } })
      insertFiles(readFiles(files))
    },
    { capture: true },
  )
}

/** A note can only show its own files, so it gets copies of those from other notes. */
function withCopiedFiles(text: string, state: EditorState) {
  const copies = new Map<string, FileInPastedText>()
  replaceFiles(text, ({ id: copyOf, caption, isPicture, rawText }) => {
    if (copyOf !== null && !isFileHere(state, copyOf)) {
      // A guess, in case the app doesn't know the file any more.
      const type = isPicture ? 'image/jpeg' : ''
      copies.set(copyOf, { id: crypto.randomUUID(), name: caption, type, data: '', copyOf })
    }
    return rawText
  })
  const newIds = new Map([...copies].map(([copyOf, { id }]) => [copyOf, id]))
  const markdown = applyTextEdits(text, editsToRelinkFiles(text, newIds))
  return { markdown, copies: copies.values() }
}

/** Lines of code from an editor that names their language. Null for Markdown and single lines. */
function codeIn(data: DataTransfer, text: string): Block | null {
  const [, lang] = /"mode":"([^"]+)"/.exec(data.getData('vscode-editor-data')) ?? []
  const isCode = lang && lang !== 'markdown' && text.trim().includes('\n')
  return isCode ? { type: 'code', lang, text: text.replace(/\n$/, '') } : null
}

/**
 * Whether the text comes from a code editor, which adds its font and colours. It may be Markdown, so it is pasted as it
 * is. In text from other programs, "#" or "*" are just characters.
 */
function isSourceText(html: string, blocks: readonly Block[]): boolean {
  const isPlain = (block: Block) =>
    block.type === 'paragraph' && block.children.every(({ type }) => type === 'text')
  return /font-family:[^;]*monospace/i.test(html) && blocks.every(isPlain)
}

const readFiles = (files: readonly File[]) => Promise.all(files.map(readFile))

/**
 * In browsers, `data` is the file itself. On phones, it is base64, or empty if the file can't be
 * read, for example because it is a folder.
 */
async function readFile(file: File): Promise<PastedFile> {
  const { name, type } = file
  if (!window.ReactNativeWebView) return { name, type, data: file }
  const bytes = await file.arrayBuffer().catch(() => new ArrayBuffer())
  return { name, type, data: base64OfBytes(new Uint8Array(bytes)) }
}
