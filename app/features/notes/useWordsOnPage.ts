import { noteFilesRead } from '@fendles/client/reads/noteFiles'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'
import { type RefObject, useState } from 'react'
import { openFile } from '../../base/frame/navigation/openFile'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { useRead } from '../../base/library/useRead'
import { showLinkMenu } from '../../base/links/showLinkMenu'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { useNoteTools } from '../../parts/editor/tools/useNoteTools'
import { useFilesInText } from '../../parts/files/useFilesInText'
import { followNoteLink } from '../../parts/notes/followNoteLink'
import { useFoundRange } from './useFoundRange'
import { useReadingPosition } from './useReadingPosition'

type Options = {
  /** What was looked for when the note was found. */
  find?: string
  /** Plays the moment of the note's source that a link leads to; false for any other link. */
  seekSource?(link: string): boolean
}

/** Hears what the editor tells of the words of any note, whoever owns it. */
export function useWordsOnPage(
  noteId: NoteId,
  editor: RefObject<NoteEditorHandle | null>,
  { find, seekSource }: Options,
) {
  const [hasCaret, setHasCaret] = useState(false)
  const [scrolled, setScrolled] = useState<Scrolled>('not')
  const [textHeight, setTextHeight] = useState<number | null>(null)
  const [isSaving, setSaving] = useState(false)
  const isShown = textHeight !== null
  const tools = useNoteTools(editor, { isWriting: hasCaret })
  const isWriting = hasCaret || tools.areInUse
  const files = useRead(noteFilesRead(noteId))
  const filesInText = useFilesInText(editor, files.data)
  const { initialOffset, remember } = useReadingPosition(noteId)
  useFoundRange(noteId, { query: find, editor, isShown })

  function hear(message: PageMessage): void {
    tools.hear(message)
    filesInText.hear(message)
    if (message.type === 'focus') setHasCaret(message.focused)
    else if (message.type === 'link-press') followLink(message.href)
    else if (message.type === 'link-hold') showLinkMenu(message.href)
    else if (message.type === 'body-measure') setTextHeight(message.height)
    else if (message.type === 'scroll') {
      setScrolled(message.isPastTitle ? 'past title' : message.offset > 0 ? 'a little' : 'not')
      remember(message.offset)
    }
  }

  function followLink(address: string): void {
    // While one writes, the cards stay away.
    if (seekSource?.(address)) editor.current?.blur()
    else followNoteLink(address, (id) => openFile({ id, noteId }))
  }

  async function finish(): Promise<void> {
    const saving = Promise.resolve(editor.current?.finish())
    tools.closePanel()
    setSaving(true)
    if (await succeedsOrTells(saving, NOT_SAVED)) haptic('sheetCommit')
    setSaving(false)
  }

  return {
    hear,
    tools,
    isWriting,
    /** There while one writes, and until the words are safe: its going tells that they are. */
    onDone: isWriting || isSaving ? () => void finish() : undefined,
    scrolled,
    /** Null until the words show. */
    textHeight,
    initialOffset,
    files,
    filesInText: filesInText.shown,
  }
}

const NOT_SAVED = failure({ verb: 'save', object: 'your latest changes' })

type Scrolled = 'not' | 'a little' | 'past title'
