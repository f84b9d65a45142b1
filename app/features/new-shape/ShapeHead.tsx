import type { PlanState } from '@fendles/core/librarian/planState'
import type { PlanTree } from '@fendles/core/librarian/planTree'
import { planTotals } from '@fendles/core/librarian/planTree'
import type { ShapeSummary } from '@fendles/core/wire/librarian'
import { newShape } from '@fendles/core/wording/newShape'
import { AppText } from '@fendles/design'
import { announce } from '@fendles/design/messages/announce'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = { state: PlanState; shape: ShapeSummary | null; tree: PlanTree; unfile: boolean }

export function ShapeHead(props: Props) {
  const { secondary } = useTheme().color
  const [first, second] = sentencesOf(props)
  useResultAnnounced(props.state.kind, first)
  if (!first) return null
  return (
    <View style={styles.head}>
      <AppText type="body">{first}</AppText>
      {second && (
        <AppText type="callout" color={secondary}>
          {second}
        </AppText>
      )}
    </View>
  )
}

/** Compares the states themselves, because a short plan can be done before the app has seen that it is running. */
function useResultAnnounced(kind: PlanState['kind'], sentence: string | null | undefined) {
  const before = useRef(kind)
  useEffect(() => {
    const isNew = before.current !== 'loading' && before.current !== kind
    before.current = kind
    if (isNew && kind !== 'applying' && sentence) announce(sentence)
  }, [kind, sentence])
}

function sentencesOf({ state, shape, tree, unfile }: Props): readonly (string | null)[] {
  switch (state.kind) {
    case 'open':
    case 'applying': {
      const { moves, stay } = planHead({ shape, notes: planTotals(tree).notes, unfile })
      return [moves, stay]
    }
    case 'applied':
    case 'partial': {
      const { built, fendles, moved, removed } = state.counts
      return [newShape.partialLine(built, fendles, moved, removed)]
    }
    case 'put_back':
      return [newShape.prose.isBack]
    case 'set_aside':
      return [newShape.prose.isSetAside]
    default:
      return []
  }
}

type Head = { shape: ShapeSummary | null; notes: number; unfile: boolean }

function planHead({ shape, notes, unfile }: Head) {
  const { moves, notesStay } = newShape.prose
  if (!shape) return { moves: moves(notes), stay: null }
  const { stay, stayBecause, unplaced, unfiled } = shape
  const losesFendles = unfile && unplaced === 'unfile' && unfiled > 0
  return {
    // Uses `notes`, because `shape.placed` isn't updated when the plan changes.
    moves: moves(notes, shape.notes),
    stay: stay > 0 ? notesStay(stay, stayBecause, losesFendles) : null,
  }
}

const styles = StyleSheet.create({ head: { gap: space.s3, paddingBottom: space.s4 } })
