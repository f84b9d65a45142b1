import { useScreenBack } from '@fendles/app/base/frame/navigation/useScreenBack'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { isUsingKeyboard } from '@fendles/design/keyboard/isUsingKeyboard'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { continueWriting } from '@fendles/design/sheets/continueWriting'
import { size } from '@fendles/design/tokens'
import { useIsFocused } from 'expo-router'
import { type RefObject, useRef, useState } from 'react'
import type { NoteEditorHandle } from '../NoteOnPage'
import { type FormatState, formatGroups, isOutsideText, NO_FORMAT } from './formatState'
import { PILL_GAP } from './toolDock'

export type NoteToolsState = ReturnType<typeof useNoteTools>

type Options = {
  isWriting: boolean
  openLink(href: string): void
}

/** Commands that people often give several times in a row. */
const REPEATED: ReadonlySet<FormatCommand> = new Set([
  'history.undo',
  'history.redo',
  'list.indent',
  'list.outdent',
])

type Linking = {
  /** The address that the text had when the link sheet was opened. */
  href: string | null
  /** What was typed on the editor page while the sheet opened. */
  earlyLetters: string
  isOpen: boolean
}

export function useNoteTools(
  editor: RefObject<NoteEditorHandle | null>,
  { isWriting, openLink }: Options,
) {
  const [format, setFormat] = useState(NO_FORMAT)
  const [hasSelection, setSelection] = useState(false)
  /** The text was left with the keyboard. The selected words keep their tools, or these would go before Tab gets there. */
  const [isLeftWithKeys, setLeftWithKeys] = useState(false)
  const [isPanelOpen, setPanelOpen] = useState(false)
  const [panelHeight, setPanelHeight] = useState(0)
  const [linking, setLinking] = useState<Linking | null>(null)
  const wasWriting = useRef(false)

  const isFocused = useIsFocused()
  // Another screen covers the note. The editor then forgets that the panel replaces the keyboard, so close the panel.
  if (!isFocused && isPanelOpen) {
    setPanelOpen(false)
    setPanelHeight(0)
  }

  const askForLink = () => setLinking({ href: format.href, earlyLetters: '', isOpen: true })
  const addEarlyLetters = (text: string) =>
    setLinking((link) => link && { ...link, earlyLetters: link.earlyLetters + text })
  const hideLink = () => setLinking((current) => current && { ...current, isOpen: false })
  function closeLink(): void {
    hideLink()
    continueWriting(() => editor.current?.focus())
  }

  function openPanel(): void {
    wasWriting.current = isWriting
    editor.current?.setKeyboard(false)
    editor.current?.focus()
    setPanelOpen(true)
  }

  function replacePanelWithKeyboard(): void {
    editor.current?.setKeyboard(true)
    setPanelOpen(false)
    setPanelHeight(0)
  }

  function closePanel(): void {
    if (!isPanelOpen) return
    if (!wasWriting.current) editor.current?.blur()
    replacePanelWithKeyboard()
  }

  /** People who use the keyboard go on in the text. On phones, the keyboard would open if it wasn't open before. */
  function leavePanel(): void {
    closePanel()
    if (isUsingKeyboard()) editor.current?.focus()
  }
  useScreenBack(isPanelOpen, leavePanel)

  return {
    format,
    /**
     * Whether the tools apply to selected text. They don't while the person writes in the title or a table, even if
     * text elsewhere in the note is still selected.
     */
    hasSelection: hasSelection && (isWriting || isLeftWithKeys) && !isOutsideText(format),
    isPanelOpen,
    areInUse: isPanelOpen || linking !== null,
    togglePanel: isPanelOpen ? leavePanel : openPanel,
    leavePanel,
    closePanel,
    setPanelHeight,
    runFormat(command: FormatCommand) {
      editor.current?.runFormat(command)
      // The next words get the new format, so people who use the keyboard can type them immediately.
      const isForNextWords = !hasSelection && !REPEATED.has(command)
      if (isForNextWords && isUsingKeyboard()) editor.current?.focus()
    },
    /** How much of the text the toolbar and the panel cover, for the editor. */
    covered: { toolsHeight: size.toolPill + 2 * PILL_GAP, panelHeight },
    showMore() {
      showMoreFormatting(format, (command) =>
        continueWriting(() => {
          if (command) editor.current?.runFormat(command)
          editor.current?.focus()
        }),
      )
    },
    link: {
      isOpen: linking?.isOpen ?? false,
      href: linking?.href ?? null,
      earlyLetters: linking?.earlyLetters ?? '',
      ask: askForLink,
      close: closeLink,
      save(href: string, words?: string) {
        editor.current?.setLink(href, words)
        closeLink()
      },
      follow() {
        const href = linking?.href
        hideLink()
        if (href) afterSheetDismissed(() => openLink(href))
      },
      onDismissed: () => setLinking(null),
    },
    handleMessage(message: PageMessage) {
      if (message.type === 'format') {
        setFormat(message)
        // The panel has no effect in the title and in tables, so show the keyboard again.
        if (isPanelOpen && isOutsideText(message)) replacePanelWithKeyboard()
      } else if (message.type === 'selection') setSelection(message.start < message.end)
      else if (message.type === 'link-ask') askForLink()
      else if (message.type === 'link-typed') addEarlyLetters(message.text)
      else if (message.type === 'focus') {
        setLeftWithKeys((isLeft) => !message.focused && (isLeft || isUsingKeyboard()))
      } else if (message.type === 'escape' && isPanelOpen) leavePanel()
      else if (message.type === 'escape') {
        setLeftWithKeys(true)
        editor.current?.blur()
      }
    },
  }
}

/** `onEnd` is called as soon as the last menu starts to close, because people who use the keyboard go on typing. */
function showMoreFormatting(
  state: FormatState,
  onEnd: (command: FormatCommand | null) => void,
): void {
  const groups = formatGroups(state)
  showChoiceMenu({
    ...menuOf('More formatting', groups),
    onClosing(index = -1) {
      const group = groups[index]
      // The keys that are pressed next belong to the second menu.
      if (group) continueWriting(() => showGroup(group, onEnd))
      else onEnd(null)
    },
  })
}

function showGroup(
  { label, commands }: ReturnType<typeof formatGroups>[number],
  onEnd: (command: FormatCommand | null) => void,
): void {
  const options = commands.map((command) => ({
    label: `${command.isActive ? '✓ ' : ''}${command.label}`,
  }))
  showChoiceMenu({
    ...menuOf(label, options),
    onClosing: (index = -1) => onEnd(commands[index]?.command ?? null),
  })
}

const menuOf = (title: string, options: readonly { label: string }[]) => ({
  title,
  options: [...options.map(({ label }) => label), 'Cancel'],
  cancelButtonIndex: options.length,
})
