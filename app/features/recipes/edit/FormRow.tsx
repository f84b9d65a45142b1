import { ReorderHandle } from '@fendles/app/parts/lists/ReorderHandle'
import { AppText } from '@fendles/design'
import { MinusIcon } from '@fendles/design/glyphs/icons'
import { layersChanged } from '@fendles/design/layers/strayTap'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { useRef, useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, type TextInputInstance, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { EditField } from './EditField'
import {
  type AnyRow,
  type ChangeForm,
  moveRowByOne,
  removeRow,
  type Section,
  typeInRow,
} from './editForm'
import type { FormField } from './formFields'
import { isWholeIngredient } from './formLines'
import type { FormProblem } from './formProblems'

type Props = {
  row: AnyRow
  section: Section
  fields: readonly FormField[]
  /** The name for screen readers: the row's text, or "ingredient 3". */
  name: string
  problems: readonly FormProblem[]
  problemToFocus: FormProblem | null
  /** Null if the rows can't be moved. */
  place: { index: number; count: number } | null
  /** Adds a row below, when Return is pressed at the end of the last row. */
  toNextRow?(): void
  onChange: ChangeForm
  onMeasure(key: string, centre: number): void
  onDrop(key: string, offset: number): void
}

export function FormRow({ row, section, fields, name, problems, place, ...props }: Props) {
  const { problemToFocus, ...on } = props
  const { key } = row
  const { danger, sheet } = useTheme().color
  const typed: Partial<Record<string, string>> = row.typed
  const isLocked = row.id === null
  const { style, handle } = useLifted((offset) => on.onDrop(key, offset))
  const [hasBeenFocused, setHasBeenFocused] = useState(row.base === null)
  const inputs = useRef<(TextInputInstance | null)[]>([])
  const shown = fields.filter(({ field, isExtra }) => !isExtra || hasBeenFocused || typed[field])
  /** Return skips fields that most rows leave empty, so that several rows can be typed in one go. */
  const toNextFrom = (index: number) => {
    const next = shown.findIndex(({ isExtra }, other) => other > index && !isExtra)
    if (next === -1) return (typed.name ?? typed.text)?.trim() ? on.toNextRow : undefined
    // While somebody types fast, `row` may lack the last letters.
    return (text: string) => {
      if (on.toNextRow && isWholeIngredient(row, text)) on.toNextRow()
      else inputs.current[next]?.focus()
    }
  }
  const remove = () => {
    // The next row moves under the finger, so a double tap would remove that one too.
    layersChanged()
    on.onChange((form) => removeRow(form, section, key))
  }
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    const { y, height } = nativeEvent.layout
    on.onMeasure(key, y + height / 2)
  }
  return (
    <Animated.View onLayout={measure} style={[styles.row, { backgroundColor: sheet }, style]}>
      {!isLocked && (
        <PlainPressable
          target="glyph"
          aria-label={`Remove ${name}`}
          onPress={remove}
          style={[styles.remove, { backgroundColor: danger }]}
          testID={`recipe-edit-remove-${key}`}
        >
          <MinusIcon color={sheet} size={icon.caret} />
        </PlainPressable>
      )}
      <View style={styles.fields}>
        {shown.map(({ field, label, isExtra: _, ...look }, index) => (
          <EditField
            key={field}
            ref={(input) => {
              inputs.current[index] = input
            }}
            toNext={toNextFrom(index)}
            {...look}
            label={label}
            value={typed[field] ?? ''}
            onChangeText={(text) =>
              on.onChange((form) => typeInRow(form, section, { key, field, text }))
            }
            onFocus={() => setHasBeenFocused(true)}
            editable={!isLocked}
            autoFocus={row.base === null && index === 0}
            isInvalid={problems.some((problem) => problem.field === field)}
            focusRequest={problemToFocus?.field === field ? problemToFocus : null}
            testID={`recipe-edit-${field}-${key}`}
          />
        ))}
        {problems.map(({ field, message }) => (
          <AppText key={field} type="footnote" color={danger} role="alert" style={styles.problem}>
            {message}
          </AppText>
        ))}
      </View>
      {place && (
        <ReorderHandle
          title={name}
          place={place}
          onStep={(step) => on.onChange((form) => moveRowByOne(form, section, key, step))}
          {...handle}
        />
      )}
    </Animated.View>
  )
}

/** While a row is dragged, it follows the finger and covers the other rows. */
function useLifted(onDrop: (offset: number) => void) {
  const offset = useSharedValue(0)
  const last = useRef(0)
  const [isLifted, setIsLifted] = useState(false)
  const following = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))
  const moveTo = (by: number) => {
    last.current = by
    offset.set(by)
  }
  return {
    style: [following, isLifted && styles.lifted],
    handle: {
      onLift: () => setIsLifted(true),
      onDrag: moveTo,
      onDrop: () => {
        onDrop(last.current)
        moveTo(0)
        setIsLifted(false)
      },
    },
  }
}

const REMOVE = 24

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s1,
  },
  lifted: { zIndex: 1 },
  remove: {
    width: REMOVE,
    height: REMOVE,
    marginTop: (44 - REMOVE) / 2,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  fields: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-start',
    gap: space.s1,
  },
  problem: { width: '100%', paddingHorizontal: space.s1 },
})
