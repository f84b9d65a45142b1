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
  /** What stands over the words, and always stays in sight. */
  bar: ReactNode
  /** The card that shows first, with the rail open. */
  opensOn?: NoteCardKind
  isWriting: boolean
  /** False for another person's note, of which one has nothing but words and files. */
  hasCards?: boolean
  /** Null until the words are drawn. */
  textHeight: number | null
  /** Puts the keyboard away. */
  onStopWriting(): void
  /** Brings a place of the words into sight. */
  onShow(range: CharRange): void
  /** Floats over the words until the rail is pulled up over it. */
  renderTools(rail: Rail): ReactNode
  /** The note's words. */
  children: ReactNode
}

/** What is left of the words' ink while the rail is half open. Fully open, it leaves none. */
const HALF_INK = 0.6

/** The page of a note, over whose words the rail with its cards is pulled up. */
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
  const { isPlaced, rest, setRest, restingTop } = rail
  const isOpen = isPlaced && rest > 0
  const close = () => setRest(0)
  useScreenBack(isOpen, close)
  useFootMessages()

  // One writes or looks at the cards: what begins ends the other.
  useEffect(() => {
    if (isWriting) setRest(0)
  }, [isWriting, setRest])
  const stopWriting = useEffectEvent(props.onStopWriting)
  useEffect(() => {
    if (rest > 0) stopWriting()
  }, [rest])

  // The editor page lies over the screens: it ends where the rail begins.
  const shift = useDerivedValue(() => 0)
  const coveredFrom = useDerivedValue(() => (isPlaced ? rail.top.get() : Number.MAX_VALUE))
  const opacity = useDerivedValue(() => {
    const position = isPlaced ? Math.max(0, rail.position.get()) : 0
    return position <= 1 ? 1 - (1 - HALF_INK) * position : HALF_INK * Math.max(0, 2 - position)
  })
  // Under open cards the words are one large button, and can be tapped again before these are down.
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
      <View style={styles.words}>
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
      {hasCards && rail.isWanted && (
        <RailOfNote
          noteId={noteId}
          rail={rail}
          opensOn={opensOn}
          isAway={isWriting}
          onShow={props.onShow}
        />
      )}
      {props.renderTools(rail)}
    </View>
  )
}

type RailProps = Pick<Props, 'noteId' | 'opensOn' | 'onShow'> & { rail: Rail; isAway: boolean }

function RailOfNote({ noteId, rail, opensOn, isAway, onShow }: RailProps) {
  const tabs = useNoteCards(noteId)
  if (tabs.length === 0) return null
  const showInNote = (range: CharRange) => {
    rail.setRest(0)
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
  words: { flex: 1 },
  over: StyleSheet.absoluteFill,
})
