import type { EditorState, Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import type {
  PageMessage,
  PastedFile,
  PastedFragment,
} from '@fendles/core/editor-messages/pageMessages'
import { FILE_LINK, replaceFiles } from '@fendles/core/files/fileLinks'
import type { Block } from '@fendles/core/note-text/document'
import { textFromElsewhere } from '@fendles/core/note-text/textFromElsewhere'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { base64OfBytes } from '@fendles/core/values/base64'
import { markdownIn } from './clipboardContent'
import { isFileHere } from './filesInText'
import { adaptToCaret, insertBlocks, insertFromNote, insertWords } from './insertPasted'
import { isInCode } from './noteBlocks'
import { createFilePlaceholder, type PastedHtml, readPastedHtml } from './pastedHtml'
import { pictureInAddress } from './pictureInAddress'
import { setLink } from './setLink'

export type Paste = Omit<Extract<PageMessage, { type: 'paste' }>, 'type' | 'place'>

/** Sends a paste to the app. Reading its files takes a moment, but they are inserted where the caret is now. */
type SendPaste = (paste: Paste | Promise<Paste>) => void

/** Pastes text as clean Markdown. Files are sent to the app, which saves them. */
export function pasting(sendPaste: SendPaste): Extension {
  const dropping = EditorView.clipboardInputFilter.of(textFromElsewhere)
  const handlers = EditorView.domEventHandlers({
    paste(event, view) {
      const data = event.clipboardData
      if (!data || view.state.readOnly) return false
      const isCode = isInCode(view.state, view.state.selection.main.from)
      const rawHtml = data.getData('text/html')
      const noteMarkdown = markdownIn(rawHtml)
      const html = readPastedHtml(noteMarkdown === null ? textFromElsewhere(rawHtml) : '')
      const blocks = isCode ? [] : html.blocks
      const pictures = isCode ? [] : html.pictures
      const files = [...data.files]
      // Word processors add a picture of the copied text, which is ignored.
      if (pictures.length > 0 || (files.length > 0 && !html.hasText)) {
        event.preventDefault()
        if (html.hasText) view.dispatch(view.state.replaceSelection(''))
        sendPaste(pasteOf({ ...html, pictures }, files))
        return true
      }
      const isFromNote = noteMarkdown !== null && !isCode
      const text = isFromNote
        ? adaptToCaret(view.state, noteMarkdown)
        : textFromElsewhere(data.getData('text/plain'))
      if (blocks.length === 0 && text === '') return false
      event.preventDefault()
      const copied = isCode ? null : filesFromOtherNotes(text, (id) => isFileHere(view.state, id))
      if (copied) {
        view.dispatch(view.state.replaceSelection(''))
        sendPaste(copied)
        return true
      }
      const address = text.trim()
      if (!isCode && ADDRESS.test(address) && hasWordsToLink(view.state)) {
        setLink(view, { href: address })
        return true
      }
      if (isFromNote) insertFromNote(view, noteMarkdown)
      else if (blocks.length === 0 || isSourceText(rawHtml, blocks)) insertWords(view, text)
      else insertBlocks(view, blocks)
      return true
    },
  })
  return [dropping, handlers]
}

const ADDRESS = /^https?:\/\/\S+$/i

/** Pasting an address links the selected text, unless that spans several lines or is an address itself. */
function hasWordsToLink({ doc, selection }: EditorState): boolean {
  const { from, to } = selection.main
  const words = doc.sliceString(from, to).trim()
  return words !== '' && to <= doc.lineAt(from).to && !ADDRESS.test(words)
}

/** Handles files dropped anywhere on the page. Otherwise the browser would open them instead of the page. */
export function handleDroppedFiles(view: EditorView, sendPaste: SendPaste): void {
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
      sendPaste(pasteOf(readPastedHtml(''), files))
    },
    { capture: true },
  )
}

/** A note can only show its own files, so files from other notes are copied together with the text around them. */
function filesFromOtherNotes(text: string, isHere: (id: string) => boolean): Paste | null {
  if (!text.includes(FILE_LINK)) return null
  const found: { id: string; word: string; caption: string; type: string }[] = []
  const markdown = replaceFiles(text, ({ id, caption, isPicture, rawText }) => {
    if (id === null || isHere(id)) return rawText
    const word = createFilePlaceholder()
    // A guess, in case the app doesn't know the file any more.
    found.push({ id, word, caption, type: isPicture ? 'image/jpeg' : '' })
    return word
  })
  if (found.length === 0) return null
  return {
    files: found.map(({ id, caption, type }) => ({ name: caption, type, data: '', copyOf: id })),
    fragment: { markdown, images: rangesOf(found, markdown), hasContent: true },
  }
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

async function pasteOf(
  { blocks, pictures, hasText }: PastedHtml,
  files: readonly File[],
): Promise<Paste> {
  const markdown = serializeMarkdown({ blocks })
  const images = rangesOf(pictures, markdown)
  const pasted =
    pictures.length > 0
      ? pictures.map(({ source }, index) => pictureInAddress(source, index))
      : await Promise.all(files.map(readFile))
  return { files: pasted, fragment: { markdown, images, hasContent: hasText } }
}

function rangesOf(
  files: readonly { word: string; caption: string }[],
  markdown: string,
): PastedFragment['images'] {
  const ranges = files.map(({ word, caption }, fileIndex) => {
    const from = markdown.indexOf(word)
    return { from, to: from + word.length, fileIndex, fallback: caption }
  })
  return ranges.sort((a, b) => a.from - b.from)
}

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
