import { rowsEqual } from '@fendles/client/database/rowsEqual'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { layout, space } from '@fendles/design/tokens'
import { memo, type ReactElement, useEffect, useRef } from 'react'
import { type ScrollViewInstance, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { Moment } from '../../base/dates/useMoment'
import { screenColumn } from '../../base/frame/chrome/screenColumn'
import { openAllNotes } from '../../base/frame/navigation/openNoteList'
import { type NoteProgress, noteProgressWording } from '../../parts/notes/progress/noteProgress'
import { recentCardView } from '../../parts/notes/recentCard'
import { NOTE_LARGE_CARD, NoteLargeCard, RECENT_CARD_GAP } from './NoteLargeCard'
import { SectionHead } from './SectionHead'

type Props = Moment & {
  notes: readonly RecentNote[]
  /** Only contains notes that haven't been sent or are being filed. */
  progressByNote: ReadonlyMap<string, NoteProgress>
}

export function RecentNotesRow({ notes, progressByNote, now, zone }: Props) {
  const isWide = useWindowDimensions().width > screenColumn.maxWidth
  if (notes.length === 0) return null
  const Cards = isWide ? CardsInColumns : CardsInRow
  return (
    <View style={styles.section}>
      <SectionHead title="Recent" all="notes" onSeeAll={openAllNotes} testID="see-all-notes" />
      <Cards>
        {notes.map((note) => (
          <MemoizedCard
            key={note.id}
            note={note}
            progress={progressByNote.get(note.id) ?? null}
            now={now}
            zone={zone}
          />
        ))}
      </Cards>
    </View>
  )
}

type CardProps = Moment & { note: RecentNote; progress: NoteProgress | null }

/** Memoized, because redrawing the other cards took most of the time when a new note appeared. */
const MemoizedCard = memo(
  ({ note, progress, now, zone }: CardProps) => (
    <NoteLargeCard
      card={recentCardView(note, now, zone)}
      progress={progress}
      pigment={pigmentOfStoredColour(note.fendleColor)}
      covers={note.covers}
    />
  ),
  (a, b) =>
    a.now === b.now &&
    a.zone === b.zone &&
    rowsEqual([a.note], [b.note]) &&
    (a.progress && noteProgressWording(a.progress)) ===
      (b.progress && noteProgressWording(b.progress)),
)

type CardsProps = { children: ReactElement[] }

function CardsInRow({ children }: CardsProps) {
  const scroll = useRef<ScrollViewInstance>(null)
  const newest = children[0]?.key
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls back to the start when a new note appears there
  useEffect(() => scroll.current?.scrollTo({ x: 0 }), [newest])
  return (
    <SideStrip
      ref={scroll}
      snapToInterval={NOTE_LARGE_CARD.width + RECENT_CARD_GAP}
      decelerationRate="fast"
      keyboardShouldPersistTaps="handled"
      testID="recent-notes"
      style={styles.toTheEdges}
      contentContainerStyle={styles.row}
    >
      {children.map((card) => (
        <View key={card.key} style={styles.inRow}>
          {card}
        </View>
      ))}
    </SideStrip>
  )
}

/** More cards would push the fendles out of view. */
const MAX_CARDS_IN_COLUMNS = 4

/** Two cards per row for wide windows, because most of those are used with a mouse, which can't scroll sideways. */
function CardsInColumns({ children }: CardsProps) {
  return (
    <View testID="recent-notes" style={styles.columns}>
      {children.slice(0, MAX_CARDS_IN_COLUMNS).map((card) => (
        <View key={card.key} style={styles.inColumn}>
          {card}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  // Leaves room for the cards' shadows and the keyboard focus ring.
  toTheEdges: {
    marginHorizontal: -layout.gutter,
    marginTop: -space.s1,
    marginBottom: -space.s4,
  },
  row: {
    paddingHorizontal: layout.gutter,
    paddingTop: space.s1,
    paddingBottom: space.s4,
    gap: RECENT_CARD_GAP,
  },
  inRow: { width: NOTE_LARGE_CARD.width, minHeight: NOTE_LARGE_CARD.minHeight },
  columns: { flexDirection: 'row', flexWrap: 'wrap', margin: -RECENT_CARD_GAP / 2 },
  inColumn: { width: '50%', padding: RECENT_CARD_GAP / 2 },
})
