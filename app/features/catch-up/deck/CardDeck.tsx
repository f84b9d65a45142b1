import { useOnline } from '@fendles/app/base/platform/useOnline'
import { AppText } from '@fendles/design'
import { PillButton } from '@fendles/design/controls/PillButton'
import { haptic } from '@fendles/design/motion/haptics'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { acceptVerb } from '../cardWording'
import { type CatchUpCard, needsConnection, type Verdict } from '../catchUpCards'
import { DeckSlot, type Direction } from './DeckSlot'
import { VISIBLE_CARDS } from './deckSlotAt'
import { swipeWithKeys } from './swipeWithKeys'

type Props = {
  cards: readonly CatchUpCard[]
  onDecide(verdict: Verdict, card: CatchUpCard): void
  renderCard(card: CatchUpCard): ReactNode
}

type Flown = { card: CatchUpCard; to: Direction }

/** A deck of cards to decide one at a time. Swiping right accepts and swiping left skips. */
export function CardDeck({ cards, onDecide, renderCard }: Props) {
  const { color } = useTheme()
  const [flown, setFlown] = useState<readonly Flown[]>([])
  const isFlown = ({ id }: CatchUpCard) => flown.some(({ card }) => card.id === id)
  const visible = cards.filter((card) => !isFlown(card)).slice(0, VISIBLE_CARDS)
  const [front] = visible

  function decide(card: CatchUpCard, to: Direction): void {
    haptic(to === 'right' ? 'catchUpAccept' : 'catchUpSkip')
    setFlown((before) => [...before.filter((other) => other.card.id !== card.id), { card, to }])
    onDecide(VERDICTS[to], card)
  }
  const removeFlown = (id: string) =>
    setFlown((before) => before.filter(({ card }) => card.id !== id))
  const isOnline = useOnline()
  const isBlocked = (card: CatchUpCard, to: Direction) =>
    !isOnline && needsConnection(card, VERDICTS[to])
  // Async, because a button only ignores a quick second tap if `onPress` returns a promise. That
  // tap would decide the next card unseen.
  const swipeFront = async (to: Direction) => {
    if (front && !isBlocked(front, to)) decide(front, to)
  }

  const slots = [
    ...visible.map((card, depth) => ({ card, depth, to: null })).reverse(),
    ...flown.map(({ card, to }) => ({ card, depth: 0, to })),
  ]
  return (
    <View {...swipeWithKeys(swipeFront)} style={styles.column}>
      <View>
        {slots.map(({ card, depth, to }) => (
          <DeckSlot
            key={card.id}
            id={card.id}
            depth={depth}
            flownTo={to}
            blocked={{ right: isBlocked(card, 'right'), left: isBlocked(card, 'left') }}
            labels={{ right: acceptVerb(card), left: 'Skip' }}
            onSwipe={(side) => decide(card, side)}
            onGone={removeFlown}
          >
            {renderCard(card)}
          </DeckSlot>
        ))}
      </View>
      {front && (
        <View style={styles.buttons}>
          <PillButton
            label="Skip"
            paint={{ fill: color.card, label: color.ink, edge: color.hairline }}
            disabled={isBlocked(front, 'left')}
            onPress={() => swipeFront('left')}
            style={styles.button}
            testID="skip-card"
          />
          <PillButton
            label={acceptVerb(front)}
            paint={{ fill: color.accent, label: color.onAccent }}
            disabled={isBlocked(front, 'right')}
            onPress={() => swipeFront('right')}
            style={styles.button}
            testID="accept-card"
          />
        </View>
      )}
      {front && isBlocked(front, 'right') && (
        <AppText type="footnote" color={color.secondary} style={styles.blocked}>
          This needs a connection.
        </AppText>
      )}
    </View>
  )
}

const VERDICTS = { right: 'accepted', left: 'skipped' } as const

const styles = StyleSheet.create({
  // Leaves room for the edges of the cards behind, which stick out below.
  column: { gap: space.s8 },
  buttons: { flexDirection: 'row', gap: space.s3 },
  button: { flex: 1 },
  blocked: { textAlign: 'center' },
})
