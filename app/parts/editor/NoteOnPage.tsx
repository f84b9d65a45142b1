import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type {
  ChangedLineMark,
  FileInText,
  FormatCommand,
  OpenOptions,
  PastedText,
  WordDecoration,
} from '@fendles/core/editor-messages/phoneMessages'
import type { ReadingPlace } from '@fendles/core/editor-messages/readingPlace'
import { newId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { space } from '@fendles/design/tokens'
import { useIsFocused } from 'expo-router'
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useKeyboardState } from 'react-native-keyboard-controller'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { pressUndo } from '../../base/frame/ToastHost'
import { whenAppMayEnd } from '../../base/platform/background/whenAppMayEnd'
import { usePhoneEditorHost } from './host/PhoneEditorProvider'
import { useEditorRoom } from './host/useEditorRoom'
import { type FileTarget, offsetOf, type TextSpot } from './insertion/insertAtSpot'
import type { NoteText } from './link/noteText'
import { PhoneNoteLink } from './link/PhoneNoteLink'
import type { NotePageSections } from './sections/NotePageSections'

export type NoteEditorHandle = {
  focus(): void
  /** Whether the page shows the note yet. */
  isDrawn(): boolean
  /**
   * Adds what the person typed in another field before the editor had the focus. If "Tea" is
   * already in the note, but was changed to "Ten" in that field, `removed` is 1 and `text` is "n".
   */
  typeBefore(letters: { removed: number; text: string }): void
  /** Formats text that was pasted into that field. */
  formatPasted(pasted: PastedText): void
  blur(): void
  /** Scrolls to a range of the text. */
  show(range: CharRange): void
  /** Like `show`, for a button that leads to the text. Keyboards and screen readers go on from there. */
  goTo(range: CharRange): void
  /** The selected Markdown. If nothing is selected, the position of the caret. */
  selection(): SelectedText
  /** The current offset of a spot. Undefined if `spot` is null or the note isn't open. */
  offsetOf(spot: TextSpot): number | undefined
  /** Changes the formatting at the caret or of the selected text, or undoes or redoes a change. */
  runFormat(command: FormatCommand): void
  /**
   * Changes the link at the caret, or links the selected text or the word there. If there is no
   * text to link, inserts `words` as a new link. An empty `href` removes the link.
   */
  setLink(href: string, words?: string): void
  /** Returns where to insert files that arrive later: at `spot`, or at the caret if no spot is given. */
  captureFileTarget(spot?: TextSpot): FileTarget
  /** Sends a picture that the page requested. `data` is null if it can't be drawn. */
  showPicture(id: string, data: string | null): void
  /** Hides or shows the keyboard without moving the caret or the selection. */
  setKeyboard(isWanted: boolean): void
  /** Resolves once everything typed is saved on this phone. */
  save(): Promise<void>
  /** Closes the keyboard. Resolves once the text is saved on this phone. */
  finish(): Promise<void>
}

export type SelectedText = CharRange & { text: string; spot: TextSpot }

export type NoteOptions = {
  options: OpenOptions
  /** Where the note opens. Null for its top. */
  initialPlace: ReadingPlace | null
}

export type NoteOnPageProps = {
  ref?: Ref<NoteEditorHandle>
  noteOptions: NoteOptions
  /** Content that the screen shows in the page above and below the text. */
  sections?: NotePageSections
  /** The files that the text may contain. The page requests their pictures with "picture-ask". */
  files?: readonly FileInText[]
  /** Marked ranges of the text, which replace the previous ones. Pressing one sends "date-press" or "thing-press". */
  marks?: WordDecoration[] | null
  /** What others have changed since the person last saw the note. */
  changes?: ChangedLineMark[]
  autoFocus?: boolean
  hidesEmptyTitle?: boolean
  /** The height of the toolbar that the screen draws over the bottom of the text, in points. */
  toolsHeight?: number
  /** The height of the panel that replaces the keyboard, in points. */
  panelHeight?: number
  onMessage(message: PageMessage): void
  onFailure(wording: string): void
}

/** Reserves the space for a note's text on its screen. The editor page is placed over it while the screen is shown. */
export function NoteOnPage({
  text,
  ref,
  sections,
  files,
  marks = null,
  changes,
  autoFocus = false,
  hidesEmptyTitle = false,
  toolsHeight = 0,
  panelHeight = 0,
  ...props
}: NoteOnPageProps & { text: NoteText }) {
  const host = usePhoneEditorHost()
  const [id] = useState(newId)
  const isFocused = useIsFocused()
  const keyboard = useKeyboardState((state) => state.height)
  const coveredHeight = Math.max(keyboard, panelHeight)
  const { bottom: safeBottom } = useSafeAreaInsets()
  const room = useEditorRoom(id)
  const readingPlace = useRef(props.noteOptions.initialPlace)
  const selection = useRef<SelectedText>({ start: 0, end: 0, text: '', spot: null })
  /** Null until the person has placed the caret in the note. */
  const caret = useRef<TextSpot>(null)
  const isWriting = useRef(false)

  const onMessage = useEffectEvent((message: PageMessage) => {
    if (message.type === 'scroll') readingPlace.current = message.offset > 0 ? message.place : null
    if (message.type === 'focus') isWriting.current = message.focused
    if (message.type === 'selection') {
      selection.current = message
      if (isWriting.current) caret.current = message.place
    }
    if (message.type === 'section-press') sections?.press(message.id, message.key)
    if (message.type === 'undo') pressUndo()
    props.onMessage(message)
  })
  const onFailure = useEffectEvent(props.onFailure)
  const connect = useEffectEvent((session: PhoneNoteLink) =>
    host.connect({
      session,
      // The session knows whether the person may write, and overrides `readOnly`.
      options: { ...props.noteOptions.options, readOnly: false },
      autoFocus,
      getReadingPlace: () => readingPlace.current,
      onMessage,
      onFailure,
    }),
  )

  const { textScale, head } = props.noteOptions.options
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page only reads the text size when a note opens
  useEffect(() => {
    if (!isFocused) return
    const link = new PhoneNoteLink({ id, text, onOutgoing: (message) => host.send(id, message) })
    const leave = connect(link)
    return () => {
      leave()
      host.afterLeaving(() => link.destroy())
    }
  }, [host, id, text, isFocused, textScale])

  // Closes the note on the editor page only when this screen unmounts, so that it is still the same after visits to other
  // screens.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text has its own undo history
  useEffect(() => () => host.close(id), [host, id, text])

  // The keyboard covers the safe area at the bottom of the window too.
  const bottomInset = Math.max(room.covered, coveredHeight > 0 ? 0 : safeBottom) + toolsHeight
  useEffect(() => {
    if (!isFocused) return
    host.send(id, {
      type: 'presentation',
      paddingBottom: bottomInset + space.s10,
      viewportTop: space.s2,
      viewportBottom: bottomInset + space.s6,
      hidesEmptyTitle,
    })
  }, [host, id, isFocused, bottomInset, hidesEmptyTitle])

  const dateLine = head?.dateLine
  useEffect(() => {
    if (isFocused && dateLine) host.send(id, { type: 'date-line', dateLine })
  }, [host, id, isFocused, dateLine])

  useEffect(() => {
    if (!isFocused || !sections) return
    const show = () => host.send(id, { type: 'sections', sections: sections.getSnapshot() })
    show()
    return sections.subscribe(show)
  }, [host, id, isFocused, sections])

  useEffect(() => {
    if (isFocused && files) host.send(id, { type: 'files', files: [...files] })
  }, [host, id, isFocused, files])

  useEffect(() => {
    if (isFocused && marks) host.send(id, { type: 'decorations', specs: marks })
  }, [host, id, isFocused, marks])

  useEffect(() => {
    if (isFocused && changes) host.send(id, { type: 'changed-lines', lines: changes })
  }, [host, id, isFocused, changes])

  useEffect(
    () => whenAppMayEnd(() => text.flushLocal().catch(({ message }) => onFailure(message))),
    [text],
  )

  useImperativeHandle(ref, () => ({
    focus: () => host.send(id, { type: 'focus', atEnd: false }),
    isDrawn: () => host.hasDrawn(id),
    typeBefore: (letters) => host.send(id, { type: 'typed-before', ...letters }),
    formatPasted: (pasted) => host.send(id, { type: 'pasted-before', ...pasted }),
    blur: () => host.send(id, { type: 'blur' }),
    show: ({ start, end }) => host.send(id, { type: 'show', start, end }),
    goTo: ({ start, end }) => host.send(id, { type: 'show', start, end, takesFocus: true }),
    selection: () => selection.current,
    offsetOf: (spot) => (text.doc ? offsetOf(spot, text.doc) : undefined),
    runFormat: (command) => host.send(id, { type: 'command', id: command }),
    setLink: (href, words) => host.send(id, { type: 'link', href, words }),
    captureFileTarget(given) {
      const spot = given === undefined ? caret.current : given
      const wasWriting = isWriting.current
      const goOn = (end: number) => {
        const insertedEnd = { start: end, end }
        host.send(
          id,
          wasWriting
            ? { type: 'select', ...insertedEnd, place: spot }
            : { type: 'show', ...insertedEnd },
        )
      }
      return { spot, goOn }
    },
    showPicture: (file, data) => host.send(id, { type: 'picture', id: file, data }),
    setKeyboard: (isWanted) => host.send(id, { type: 'keyboard', isWanted }),
    save: () => host.saveTypedText(id),
    finish() {
      host.send(id, { type: 'blur' })
      return host.saveTypedText(id)
    },
  }))

  return (
    <View style={[styles.screen, { paddingBottom: coveredHeight }]}>
      <View {...room.props} style={styles.room} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 }, room: { flex: 1 } })
