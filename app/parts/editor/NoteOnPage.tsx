import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type {
  ChangedLineMark,
  FileInText,
  FormatCommand,
  OpenOptions,
  WordDecoration,
} from '@fendles/core/editor-messages/phoneMessages'
import { newId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { space } from '@fendles/design/tokens'
import { useIsFocused } from 'expo-router'
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useKeyboardState } from 'react-native-keyboard-controller'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { whenAppMayEnd } from '../../base/platform/whenAppMayEnd'
import { usePhoneEditorHost } from './host/PhoneEditorProvider'
import { useEditorRoom } from './host/useEditorRoom'
import { type FileTarget, offsetOf, type TextSpot } from './insertion/insertAtSpot'
import type { NoteText } from './link/noteText'
import { PhoneNoteLink } from './link/PhoneNoteLink'
import type { PhonePageSections } from './sections/PhonePageSections'

export type NoteEditorHandle = {
  focus(): void
  /** Whether the page has the words. With `autoFocus` it then takes the focus. */
  isDrawn(): boolean
  /** Hands over what was typed elsewhere until it had. `removed` letters of the words go for that. */
  typeBefore(letters: { removed: number; text: string }): void
  blur(): void
  /** Brings a place of the words into sight. */
  show(range: CharRange): void
  /** What is selected, in the note's Markdown; without a selection, where the caret is. */
  selection(): SelectedText
  /** Where that is by now: others may have written above it. Undefined for a note that closed. */
  offsetOf(spot: TextSpot): number | undefined
  /** Goes on writing there. */
  select(range: CharRange): void
  /** Changes the look of the selected words, of the word around the caret, or of what comes next. */
  runFormat(command: FormatCommand): void
  /** Links the same words, or writes these; an empty address ends their link. */
  setLink(href: string, words?: string): void
  /** Where files go that arrive later: to `spot`, or else to the caret. */
  captureFileTarget(spot?: TextSpot): FileTarget
  /** Answers "picture-ask"; null when there is nothing to draw. */
  showPicture(id: string, data: string | null): void
  /** Without a keyboard, caret and selection stay where they are. */
  setKeyboard(isWanted: boolean): void
  /** Resolves once all that was typed is saved on this phone. */
  save(): Promise<void>
  /** Puts the keyboard away, and resolves once the words are saved on this phone. */
  finish(): Promise<void>
}

export type SelectedText = CharRange & { text: string; spot: TextSpot }

export type NoteLook = {
  options: OpenOptions
  /** How far down the note shows when it opens. */
  initialOffset: number
}

export type NoteOnPageProps = {
  ref?: Ref<NoteEditorHandle>
  look: NoteLook
  /** What the screen shows in the page, around the words. */
  sections?: PhonePageSections
  /** Those that the words may show. Their pictures are asked for with "picture-ask". */
  files?: readonly FileInText[]
  /** In the words, until the next ones come. Pressed, they come back as "date-press" or "thing-press". */
  marks?: WordDecoration[] | null
  /** What others changed since the person last saw the note. */
  changes?: ChangedLineMark[]
  /** Puts the caret into the note as soon as it shows. */
  autoFocus?: boolean
  hidesEmptyTitle?: boolean
  /** In points, of what the screen draws over the foot of the words. */
  toolsHeight?: number
  /** In points, of what takes the keyboard's place. */
  panelHeight?: number
  onMessage(message: PageMessage): void
  onFailure(wording: string): void
}

/** The room of a note's words on its screen. The editor page lies over it while the screen shows. */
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
  const taken = Math.max(keyboard, panelHeight)
  const { bottom: safeBottom } = useSafeAreaInsets()
  const room = useEditorRoom(id)
  const offset = useRef(props.look.initialOffset)
  const selection = useRef<SelectedText>({ start: 0, end: 0, text: '', spot: null })
  /** Null until the person has put the caret into the note. */
  const caret = useRef<TextSpot>(null)
  const isWriting = useRef(false)

  const onMessage = useEffectEvent((message: PageMessage) => {
    if (message.type === 'scroll') offset.current = message.offset
    if (message.type === 'focus') isWriting.current = message.focused
    if (message.type === 'selection') {
      selection.current = message
      if (isWriting.current) caret.current = message.place
    }
    if (message.type === 'section-press') sections?.press(message.id, message.key)
    props.onMessage(message)
  })
  const onFailure = useEffectEvent(props.onFailure)
  const connect = useEffectEvent((session: PhoneNoteLink) =>
    host.connect({
      session,
      options: { ...props.look.options, readOnly: false },
      autoFocus,
      offsetNow: () => offset.current,
      onMessage,
      onFailure,
    }),
  )

  const { textScale } = props.look.options
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page takes a text size as it opens
  useEffect(() => {
    if (!isFocused) return
    const link = new PhoneNoteLink({
      id,
      text,
      onOutgoing: ({ message }) => host.send(id, message),
    })
    const leave = connect(link)
    return () => {
      leave()
      host.afterLeaving(() => link.destroy())
    }
  }, [host, id, text, isFocused, textScale])

  // Whatever covers the screen meanwhile, the page keeps what can be undone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has other things to undo
  useEffect(() => () => host.close(id), [host, id, text])

  // The keyboard also covers what the phone keeps free at the window's foot.
  const foot = Math.max(room.covered, taken > 0 ? 0 : safeBottom) + toolsHeight
  useEffect(() => {
    if (!isFocused) return
    host.send(id, {
      type: 'presentation',
      paddingBottom: foot + space.s10,
      viewportTop: space.s2,
      viewportBottom: foot + space.s6,
      hidesEmptyTitle,
    })
  }, [host, id, isFocused, foot, hidesEmptyTitle])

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
    blur: () => host.send(id, { type: 'blur' }),
    show: ({ start, end }) => host.send(id, { type: 'show', start, end }),
    selection: () => selection.current,
    offsetOf: (spot) => (text.doc ? offsetOf(spot, text.doc) : undefined),
    select: ({ start, end }) => host.send(id, { type: 'select', start, end }),
    runFormat: (command) => host.send(id, { type: 'command', id: command }),
    setLink: (href, words) => host.send(id, { type: 'link', href, words }),
    captureFileTarget(given) {
      const spot = given === undefined ? caret.current : given
      const isInUse = isWriting.current
      const goOn = (end: number) => {
        const there = { start: end, end }
        host.send(
          id,
          isInUse ? { type: 'select', ...there, place: spot } : { type: 'show', ...there },
        )
      }
      return { spot, goOn }
    },
    showPicture: (file, data) => host.send(id, { type: 'picture', id: file, data }),
    setKeyboard: (isWanted) => host.send(id, { type: 'keyboard', isWanted }),
    save: () => host.read(id),
    finish() {
      host.send(id, { type: 'blur' })
      return host.read(id)
    },
  }))

  return (
    <View style={[styles.screen, { paddingBottom: taken }]}>
      <View {...room.props} style={styles.room} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 }, room: { flex: 1 } })
