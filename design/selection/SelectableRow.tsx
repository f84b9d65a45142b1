import { type ReactNode, useContext } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { pressWithSpace } from '../motion/pressWithSpace'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { radius } from '../tokens'
import { ListSelectionContext, useListSelecting } from './listSelectionContext'
import { SelectionCircle } from './SelectionCircle'

type Props = {
  id?: string
  /** Where given, the list's row must be of this kind to be picked. */
  kind?: string
  /** What a screen reader says for the row. */
  label?: string
  /** Lays the mark over a tile or cover instead of before the row. */
  overlay?: boolean
  /** Whether the mark shows. */
  indicator?: boolean
  children: ReactNode
}

/** Turns a row into a check box while its list is in selection mode. */
export function SelectableRow({ id, children, ...row }: Props) {
  const selecting = useListSelecting()
  if (!selecting || id === undefined) return children
  return (
    <RowInSelection id={id} {...row}>
      {children}
    </RowInSelection>
  )
}

function RowInSelection(props: Props & { id: string }) {
  const { id, kind, label = 'Select row', overlay = false, indicator = true, children } = props
  const list = useContext(ListSelectionContext)
  const resolved = useResolvedTheme()
  if (list === null) return children

  const { selection, rows, theme = resolved } = list
  const { surface } = theme
  const selected = selection.isSelected(id)
  const row = rows.get(id)
  const canBePicked = row !== undefined && (kind === undefined || row.kind === kind)
  // A picked row that has left the list can still be let go.
  if (!canBePicked && !selected) return children

  const toggle = () => selection.toggle(id)
  const circle = indicator && <SelectionCircle selected={selected} theme={theme} />
  return (
    <Pressable
      role="checkbox"
      aria-checked={selected}
      aria-label={label}
      testID={`select-row-${id}`}
      onPress={toggle}
      onKeyDown={pressWithSpace(toggle)}
      style={!overlay && [styles.line, selected && { backgroundColor: surface.sunkenDeep }]}
    >
      {!overlay && circle}
      <View {...untouchable} style={!overlay && styles.content}>
        {children}
      </View>
      {overlay && <View style={[styles.corner, { backgroundColor: surface.card }]}>{circle}</View>}
    </Pressable>
  )
}

/** While rows are picked, nothing inside them answers: no finger, no keyboard, no screen reader. */
const untouchable = { inert: true, pointerEvents: 'none', 'aria-hidden': true } as const

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 12,
    gap: 4,
    outlineOffset: -3,
  },
  content: { flex: 1 },
  corner: {
    position: 'absolute',
    top: 4,
    right: 4,
    borderRadius: radius.pill,
    pointerEvents: 'none',
  },
})
