/*
 * Groups the open suggestions by kind and shows one group as a deck, with the other groups listed
 * below it. useCatchUp supplies the cards, the state of their sources and the actions, while the
 * screen remembers the current kind and what its sheets show. Decisions from the deck, the
 * checklist and the merge sheet all go through `decide`. Whether the sources have been read
 * determines if the screen may say that nothing is left.
 */
import { describeAct } from '@fendles/core/librarian/describeAct'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import { numberWording } from '@fendles/core/wording/count'
import { AppText, Button, EmptyState, ListGroup, Row } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { AlertIcon, CheckIcon } from '@fendles/design/glyphs/icons'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type Animated from 'react-native-reanimated'
import { type Moment, useMoment } from '../../base/dates/useMoment'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { PlannedShape } from '../../parts/librarian/PlannedShape'
import {
  readState,
  sourceNotice,
  type WaitingSources,
} from '../../parts/librarian/suggestions/waitingSources'
import { ChecklistSheet } from './ChecklistSheet'
import { CombinedNoteSheet } from './CombinedNoteSheet'
import { type CardKind, groupByKind } from './cardKinds'
import { cardTitle, kindEyebrow, spokenCard } from './cardWording'
import type { CatchUpCard, Verdict } from './catchUpCards'
import { DoneList } from './DoneList'
import { CardDeck } from './deck/CardDeck'
import { type DoneRow, decidedRows, pastRows } from './doneRows'
import { NotesOfCardSheet } from './NotesOfCardSheet'
import { SingleCard } from './SingleCard'
import { useCatchUp } from './useCatchUp'

type Props = {
  /**
   * The kind to begin with. If it is null or has no open cards, the first group is shown instead.
   */
  firstKind: CardKind | null
}

/** Shows all open suggestions as cards, one kind at a time. */
export function CatchUpScreen({ firstKind }: Props) {
  const viewer = useMoment()
  // `open` still needs a decision and feeds the deck and the checklist. `decided` and `past` only
  // fill the lists at the bottom, where rows can be undone.
  const { open, past, decided, plans, sources, decisions, retry } = useCatchUp()
  // Can name a kind without cards, so use `group` to find out what is on screen.
  const [kind, setKind] = useState(firstKind)
  // The ids of the cards in the checklist. Cards that arrive while it is open aren't added, so nobody accepts them
  // unseen.
  const [together, setTogether] = useState<ReadonlySet<string>>(new Set())
  // The card whose combined note is open in a sheet. Its id is also the id of the merge.
  const [combined, setCombined] = useState<CatchUpCard | null>(null)
  // The card whose notes are listed in a sheet. Looking at them decides nothing.
  const [listed, setListed] = useState<CatchUpCard | null>(null)
  const scroll = useRef<Animated.ScrollView>(null)

  const groups = groupByKind(open)
  // Once the last card of a kind is decided, this falls back to the first remaining group, so the
  // person moves on without choosing. It is undefined when no cards are open.
  const group = groups.find((candidate) => candidate.kind === kind) ?? groups[0]
  // Compares by reference, which works because `group` is itself an element of `groups`.
  const others = groups.filter((other) => other !== group)
  // While this is 'pending', `kind` isn't changed below, so a requested kind can still take over
  // when its cards arrive late. Setting state during rendering makes React render again at once.
  // It can't loop, because `kind` then equals the kind of the group.
  const state = readState(sources)
  // Stay with this kind if a card arrives whose kind would come first. Otherwise it would appear under the person's
  // finger.
  if (group && group.kind !== kind && state !== 'pending') setKind(group.kind)
  // Undefined without a group, in which case nothing is announced.
  const [nextCard] = group?.cards ?? []
  // Until everything is read, another card may take the first place.
  useAnnouncement(nextCard && state !== 'pending' ? spokenCard(nextCard, viewer) : null)

  // Takes a list even for a single card, so the deck and the sheets share one path. The result
  // isn't awaited, so callers can't tell when the decision has been stored.
  const decide = (verdict: Verdict, cards: readonly CatchUpCard[]) =>
    void (verdict === 'accepted' ? decisions.accept(cards) : decisions.skip(cards))
  // The verdict is passed along because undoing depends on what was decided, not just on the row.
  const undo = ({ verdict, undoable }: DoneRow) => decisions.undo(verdict, undoable)
  // The rows that call this are below the deck. Without scrolling up, the person might not see the
  // new cards.
  function begin(next: CardKind): void {
    setKind(next)
    scroll.current?.scrollTo({ y: 0, animated: true })
  }
  return (
    <ScreenFrame title="Catch up" back="/" testID="catch-up">
      <FrameScroll ref={scroll}>
        {group && <Notice sources={sources} onRetry={retry} />}
        <View style={styles.current}>
          {group && <Heading kind={group.kind} left={open.length} isAll={state === 'ok'} />}
          <CardDeck
            cards={group?.cards ?? []}
            onDecide={(verdict, card) => decide(verdict, [card])}
            renderCard={(card) => (
              <SingleCard
                card={card}
                viewer={viewer}
                onSeeCombined={() => setCombined(card)}
                onSeeNotes={() => setListed(card)}
              />
            )}
          />
          {group && group.cards.length > 1 && (
            <View style={styles.together}>
              <Button
                kind="tertiary"
                label={`See all ${numberWording(group.cards.length)} together`}
                onPress={() => setTogether(new Set(group.cards.map(({ id }) => id)))}
                testID="see-together"
              />
            </View>
          )}
          {!group && <NothingLeft sources={sources} onRetry={retry} />}
        </View>
        {others.length > 0 && (
          <ListGroup testID="other-kinds">
            {others.map(({ kind: other, cards }) => (
              <Row
                key={other}
                title={cardTitle(other, cards)}
                fact={previewNames(cards, viewer)}
                chevron
                last={other === others.at(-1)?.kind}
                onPress={() => begin(other)}
              />
            ))}
          </ListGroup>
        )}
        {plans.map((plan) => (
          <PlannedShape key={plan.id} plan={plan} />
        ))}
        <DoneList title="You decided" rows={decidedRows(decided)} onUndo={undo} testID="decided" />
        <DoneList title="Already done" rows={pastRows(past)} onUndo={undo} testID="past" />
      </FrameScroll>
      <ChecklistSheet
        cards={open.filter(({ id }) => together.has(id))}
        viewer={viewer}
        onDecide={(verdict, cards) => {
          // An empty set leaves the checklist without cards, which closes it. Cards that were left
          // out of the decision are still in `open`, so they remain in the deck.
          setTogether(new Set())
          decide(verdict, cards)
        }}
        onClose={() => setTogether(new Set())}
      />
      <NotesOfCardSheet card={listed} onClose={() => setListed(null)} />
      <CombinedNoteSheet
        mergeId={combined?.id ?? null}
        onMerge={() => {
          // Closes the sheet first. `combined` still holds the card on the next line, because
          // setting state doesn't change the value this render has captured.
          setCombined(null)
          if (combined) decide('accepted', [combined])
        }}
        onClose={() => setCombined(null)}
      />
    </ScreenFrame>
  )
}

/**
 * Names at most three cards, in their order in the group. Five cards called Plums, Pears, Figs,
 * Tea and Milk give “Plums, Pears, Figs”, with no hint of the other two. The row's title covers
 * the whole group. Long names are then clipped with a limit of 44.
 */
function previewNames(cards: readonly CatchUpCard[], viewer: Moment): string {
  const names = cards.slice(0, 3).map(({ act }) => describeAct(act, viewer).name)
  return clipTitle(names.join(', '), 44)
}

/**
 * `left` counts the open cards of all kinds, not just of the kind in the heading: 3 of this kind
 * and 4 of others make 7. `isAll` is true only when all sources have been read.
 */
type HeadingProps = { kind: CardKind; left: number; isAll: boolean }

/**
 * Adds “so far” to the count while `isAll` is false, because a source that is loading or has
 * failed may hold more cards.
 */
function Heading({ kind, left, isAll }: HeadingProps) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.heading}>
      <AppText
        role="heading"
        aria-level={2}
        color={secondary}
        style={[textStyles.capitalEyebrow, styles.eyebrow]}
      >
        {kindEyebrow(kind)}
      </AppText>
      <AppText type="footnote" color={secondary}>
        {`${numberWording(left)} left${isAll ? '' : ', so far'}`}
      </AppText>
    </View>
  )
}

/**
 * Shared by the notice above the cards and the view for an empty deck. The screen shows one or the
 * other, depending on whether there is a group.
 */
type SourceProps = { sources: WaitingSources; onRetry(): Promise<void> }

/** Says if there may be more suggestions than those shown. */
function Notice({ sources, onRetry }: SourceProps) {
  const { secondary } = useTheme().color
  // Null means that there is nothing to tell, and then the notice takes up no space.
  const notice = sourceNotice(sources)
  const state = readState(sources)
  // If loading takes only a moment, no notice is shown.
  const isLate = useReadWait(state === 'pending')
  if (notice === null || (state === 'pending' && !isLate)) return null
  // While offline, retrying is pointless. Everything is loaded again once the device is back online.
  const canRetry = state === 'failed' && !sources.isOffline
  return (
    <View testID="source-notice" style={styles.notice}>
      <AppText type="footnote" color={secondary} style={styles.noticeWords}>
        {notice}
      </AppText>
      {canRetry && <ActionPill label="Retry" onPress={onRetry} />}
    </View>
  )
}

/**
 * Shown when no cards are open. That alone doesn't mean the person is done, so the three states
 * are kept apart: everything read, still loading, and not everything readable.
 */
function NothingLeft({ sources, onRetry }: SourceProps) {
  const state = readState(sources)
  // Called before the first return, because React needs the same hooks in each render.
  const isWaiting = useReadWait(state === 'pending')
  // Only this state allows “Caught up”. In the others, an unread source might still hold
  // suggestions.
  if (state === 'ok') {
    return (
      <EmptyState
        announce
        glyph={CheckIcon}
        headline="Caught up."
        line="The Librarian tells you on Home when it has something new."
        testID="caught-up"
      />
    )
  }
  // Stays blank at first, so that a quick load doesn't make the skeleton flash.
  if (state === 'pending') return isWaiting ? <PageSkeleton rows={4} /> : null
  // Some source couldn't be read. The headline therefore speaks only of what was read, and the
  // line below it gives the reason if there is one.
  return (
    <EmptyState
      glyph={AlertIcon}
      headline="That’s everything I could read."
      line={sourceNotice(sources) ?? undefined}
      action={{ label: 'Retry', onPress: () => void onRetry() }}
      testID="not-all-read"
    />
  )
}

const styles = StyleSheet.create({
  current: { gap: space.s3 },
  heading: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between' },
  eyebrow: { flexShrink: 1 },
  together: { alignItems: 'center' },
  notice: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  noticeWords: { flex: 1 },
})
