import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { useScreenBack } from '@fendles/app/base/frame/navigation/useScreenBack'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { MovingSurfaceContext } from '@fendles/app/parts/editor/host/movingSurface'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useDerivedValue } from 'react-native-reanimated'
import { NoteCard } from './NoteCard'
import type { NoteCardKind } from './noteCardKinds'
import { CardRail } from './rail/CardRail'
import { type Rail, useRail } from './rail/useRail'
import { useNoteCards } from './useNoteCards'

type Props = {
  noteId: NoteId
  bar: ReactNode
  /** If set, the rail opens with this card. */
  opensOn?: NoteCardKind
  isWriting: boolean
  /** False for other people's notes. */
  hasCards?: boolean
  /** Null until the text has been drawn. */
  textHeight: number | null
  /** Closes the keyboard. */
  onStopWriting(): void
  /** Scrolls a range of the text into view. */
  onShow(range: CharRange): void
  /** The tools float above the text until the rail covers them. */
  renderTools?(rail: Rail): ReactNode
  /** The note's text. */
  children: ReactNode
}

/** The text's opacity while the rail is half open. Behind a fully open rail the text is invisible. */
const HALF_OPEN_TEXT_OPACITY = 0.6

/** The page of a note, with a rail of cards that can be pulled up over its text. */
export function NoteWithCards({
  noteId,
  bar,
  opensOn,
  isWriting,
  hasCards = true,
  textHeight,
  children,
  ...props
}: Props) {
  const page = useHeight()
  const barSize = useHeight()
  const rail = useRail({ pageHeight: page.height, barHeight: barSize.height, textHeight })
  const { isPlaced, snapIndex, setSnapIndex, restingTop } = rail
  const isOpen = isPlaced && snapIndex > 0
  const close = () => setSnapIndex(0)
  useScreenBack(isOpen, close)
  useFootMessages()

  // Writing closes the cards, and opening the cards ends writing.
  useEffect(() => {
    if (isWriting) setSnapIndex(0)
  }, [isWriting, setSnapIndex])
  const stopWriting = useEffectEvent(props.onStopWriting)
  useEffect(() => {
    if (snapIndex > 0) stopWriting()
  }, [snapIndex])

  // Other screens move the text down. Here, the rail only covers it.
  const shift = useDerivedValue(() => 0)
  // On phones, the editor's page is drawn in front of the screens. It must end where the rail
  // begins, or it would cover the cards.
  const coveredFrom = useDerivedValue(() => (isPlaced ? rail.top.get() : Number.MAX_VALUE))
  const opacity = useDerivedValue(() => {
    const position = isPlaced ? Math.max(0, rail.position.get()) : 0
    return position <= 1
      ? 1 - (1 - HALF_OPEN_TEXT_OPACITY) * position
      : HALF_OPEN_TEXT_OPACITY * Math.max(0, 2 - position)
  })
  // While the cards are open, a tap anywhere on the text only closes them. The text reacts to taps again as soon as the
  // cards begin to close.
  const isUntouchable = useDerivedValue(() => isOpen)
  const surface = {
    view: page.props.ref,
    shift,
    coveredFrom,
    opacity,
    isUntouchable,
    visibleHeight: isPlaced ? restingTop - barSize.height : null,
  }
  return (
    <View {...page.props} style={[styles.page, clipped]}>
      <View {...barSize.props}>{bar}</View>
      <View style={styles.text}>
        <MovingSurfaceContext value={surface}>{children}</MovingSurfaceContext>
        {isOpen && (
          <Pressable
            role="button"
            aria-label="Back to the note"
            onPress={close}
            style={styles.over}
          />
        )}
      </View>
      {props.renderTools?.(rail)}
      {hasCards && rail.isWanted && (
        <RailOfNote
          noteId={noteId}
          rail={rail}
          opensOn={opensOn}
          isAway={isWriting}
          onShow={props.onShow}
        />
      )}
    </View>
  )
}

type RailProps = Pick<Props, 'noteId' | 'opensOn' | 'onShow'> & { rail: Rail; isAway: boolean }

function RailOfNote({ noteId, rail, opensOn, isAway, onShow }: RailProps) {
  const tabs = useNoteCards(noteId)
  if (tabs.length === 0) return null
  const showInNote = (range: CharRange) => {
    rail.setSnapIndex(0)
    onShow(range)
  }
  return (
    <CardRail
      rail={rail}
      tabs={tabs}
      opensOn={opensOn}
      isAway={isAway}
      renderCard={(kind) => <NoteCard kind={kind} noteId={noteId} onShowInNote={showInNote} />}
    />
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  text: { flex: 1 },
  over: StyleSheet.absoluteFill,
})
