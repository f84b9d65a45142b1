/*
 * Lists cards of one kind with checkboxes and passes the chosen ones on with a single verdict. All
 * cards start out chosen, and only the exceptions are stored. The buttons, the notice and the
 * ticks are all derived from the cards, these exceptions and the connection. The parent owns the
 * cards and closes the sheet by passing none.
 */
import { describeAct, movementLine } from '@fendles/core/librarian/describeAct'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText, SheetShell } from '@fendles/design'
import { Checkbox } from '@fendles/design/controls/Checkbox'
import { CheckboxText } from '@fendles/design/controls/CheckboxText'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { LongRows } from '@fendles/design/lists/LongRows'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Moment } from '../../base/dates/useMoment'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { useOnline } from '../../base/platform/useOnline'
import { useSeenBy } from '../../parts/librarian/useSeenBy'
import { cardTitle, checklistConfirm, noBulkAcceptNotice } from './cardWording'
import {
  type CatchUpCard,
  fendleIdOf,
  needsConnection,
  noteIdsOf,
  type Verdict,
} from './catchUpCards'

type Props = {
  /** All of one kind. Without any, the sheet is closed. */
  cards: readonly CatchUpCard[]
  viewer: Moment
  /**
   * Receives only the chosen cards. The parent has to empty `cards` itself, since onClose isn't
   * called after a decision.
   */
  onDecide(verdict: Verdict, cards: readonly CatchUpCard[]): void
  /**
   * Also called when a row opens its note or fendle.
   */
  onClose(): void
}

/** Cards of one kind as a list, to decide on several at once. */
export function ChecklistSheet({ cards: openCards, viewer, onDecide, onClose }: Props) {
  // There is no separate flag for being open, so the sheet also closes when its last card is
  // decided elsewhere.
  const visible = openCards.length > 0
  // Keeps the last cards while the sheet slides away. Otherwise its title and rows would vanish
  // before it is gone.
  const cards = useLastValueWhileClosing(visible, openCards)
  const { secondary } = useTheme().color
  // The ids of cards to leave out. Kept when the sheet closes, because people may open a note before they decide.
  const [deselected, setDeselected] = useState<ReadonlySet<string>>(new Set())
  // With 5 cards and 2 of them deselected, 3 are chosen. Ids of cards that are no longer listed
  // have no effect.
  const chosen = cards.filter(({ id }) => !deselected.has(id))
  const isOnline = useOnline()
  const seenBy = useSeenBy()
  // Offline, a single chosen card that needs a connection blocks the verdict for all. Deselecting
  // such cards unblocks it.
  const isBlocked = (verdict: Verdict) =>
    !isOnline && chosen.some((card) => needsConnection(card, verdict))
  // Judged by all listed cards, so deselecting some doesn't remove this obstacle.
  const whyNotTogether = noBulkAcceptNotice(cards)
  // The lasting reason comes before the missing connection, which may return. Only accepting is
  // explained here. A blocked Skip is just disabled.
  const notice = whyNotTogether ?? (isBlocked('accepted') ? 'This needs a connection.' : null)
  const toggle = (id: string) =>
    setDeselected((before) => (before.has(id) ? without(before, id) : new Set([...before, id])))

  // Builds both buttons, so Accept and Skip follow the same rules for label, connection and
  // choice.
  const button = (verdict: Verdict) => {
    const verb = verdict === 'accepted' ? 'Accept' : 'Skip'
    const { label, enabled } = checklistConfirm(verb, cards.length, chosen.length)
    const onPress = () => {
      // The next checklist starts with everything chosen. `chosen` was worked out during
      // rendering, so the decision below still leaves out the deselected cards.
      setDeselected(new Set())
      onDecide(verdict, chosen)
    }
    return {
      label,
      enabled: enabled && !isBlocked(verdict),
      onPress,
      testID: `${verb.toLowerCase()}-chosen`,
    }
  }
  // Listed second next to Accept, or alone when accepting isn't possible.
  const skip = { ...button('skipped'), variant: 'secondary' as const }
  // Accept disappears, rather than being disabled, when nothing is chosen or the cards can't be
  // accepted together.
  const canAccept = whyNotTogether === null && chosen.length > 0
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell
        title={cards[0] ? cardTitle(cards[0].kind, cards) : ''}
        onClose={onClose}
        buttons={canAccept ? [button('accepted'), skip] : [skip]}
        testID="checklist"
      >
        {notice !== null && (
          <AppText type="footnote" color={secondary} style={styles.notice}>
            {notice}
          </AppText>
        )}
        <LongRows
          rows={cards}
          renderRow={(card) => (
            <ChecklistRow
              key={card.id}
              card={card}
              viewer={viewer}
              seenBy={seenBy(card.act)}
              isChosen={!deselected.has(card.id)}
              onToggle={() => toggle(card.id)}
              onLeave={onClose}
            />
          )}
        />
      </SheetShell>
    </AppSheet>
  )
}

/**
 * Returns a new set, because React ignores a state update that passes the same object. Removing b
 * from {a, b} gives {a} and leaves the original as it was.
 */
function without(ids: ReadonlySet<string>, gone: string): ReadonlySet<string> {
  return new Set([...ids].filter((id) => id !== gone))
}

type RowProps = {
  card: CatchUpCard
  viewer: Moment
  /**
   * Null if there is nothing to say. Otherwise it joins the line under the name, which may then
   * take three lines instead of two.
   */
  seenBy: string | null
  isChosen: boolean
  onToggle(): void
  onLeave(): void
}

function ChecklistRow({ card, viewer, seenBy, isChosen, onToggle, onLeave }: RowProps) {
  const { color } = useTheme()
  const description = describeAct(card.act, viewer)
  const { name } = description
  const line = factLine([movementLine(description), seenBy])
  // Only the first note can be opened from here, even if the card concerns several.
  const [noteId] = noteIdsOf(card)
  const fendleId = fendleIdOf(card)
  const open = () => {
    // Leaves the sheet first, so that it doesn't cover the page that opens.
    onLeave()
    // A note takes precedence over a fendle. The button's label follows the same order, and
    // without either there is no button.
    if (noteId) openNote(noteId)
    else if (fendleId) openFendle(fendleId)
  }
  return (
    <View style={styles.row}>
      <Checkbox checked={isChosen} onToggle={onToggle} label={name} />
      <CheckboxText onToggle={onToggle}>
        <AppText type="subhead" numberOfLines={2}>
          {name}
        </AppText>
        {line && (
          <AppText type="footnote" color={color.secondary} numberOfLines={seenBy ? 3 : 2}>
            {line}
          </AppText>
        )}
      </CheckboxText>
      {(noteId ?? fendleId) && (
        <PlainPressable
          target="glyph"
          onPress={open}
          aria-label={`${noteId ? 'Open note' : 'Open fendle'}: ${name}`}
        >
          <CaretRightIcon color={color.tertiary} size={icon.mark} />
        </PlainPressable>
      )}
      <RowSeparator color={color.hairlineOnCard} left={grid.margin} right={0} />
    </View>
  )
}

const styles = StyleSheet.create({
  notice: { paddingHorizontal: grid.margin, paddingBottom: space.s2 },
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: grid.margin,
    paddingVertical: space.s2,
  },
})
