import { type ReactNode, useContext } from 'react'
import { StyleSheet, View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { untouchable } from '../motion/untouchable'
import { useTheme } from '../theme/useTheme'
import { radius, ringInside, size, space } from '../tokens'
import { ListSelecting, ListSelectionContext, useListSelecting } from './listSelectionContext'
import { SELECTION_CIRCLE, SelectionCircle } from './SelectionCircle'

type Props = {
  id?: string
  /** Must match the list's `kind` for this `id`. Otherwise, the row can't be selected. */
  kind?: string
  label?: string
  /** Places the selection mark over a tile or cover instead of before the row. */
  overlay?: boolean
  /** The padding of the surrounding card. A selected row's background extends over it. */
  cardPadding?: number
  children: ReactNode
}

/** Turns a row into a checkbox while its list is in selection mode. */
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
  const { id, kind, label = 'Select row', overlay = false, children } = props
  const { cardPadding = 0 } = props
  const list = useContext(ListSelectionContext)
  const { color } = useTheme()
  if (list === null) return children

  const { selection, rows } = list
  const selected = selection.isSelected(id)
  const row = rows.get(id)
  const canBePicked = row !== undefined && (kind === undefined || row.kind === kind)
  // A selected row that has left the list can still be deselected.
  if (!canBePicked && !selected) {
    // This row keeps its own controls.
    return <ListSelecting value={false}>{children}</ListSelecting>
  }

  const toggle = () => selection.toggle(id)
  const circle = <SelectionCircle selected={selected} />
  return (
    <PlainPressable
      target="still"
      role="checkbox"
      aria-checked={selected}
      aria-label={label}
      testID={`select-row-${id}`}
      onPress={toggle}
      style={
        !overlay && [
          styles.line,
          cardPadding > 0 && [
            styles.inCard,
            {
              marginHorizontal: -cardPadding,
              paddingLeft: cardPadding + CHECKBOX_MARGIN,
              paddingRight: cardPadding,
            },
          ],
          selected && { backgroundColor: color.wellDeep },
        ]
      }
    >
      {!overlay && circle}
      {/* The row's own controls are disabled in selection mode. */}
      <View {...untouchable} style={!overlay && styles.content}>
        {children}
      </View>
      {overlay && <View style={[styles.corner, { backgroundColor: color.card }]}>{circle}</View>}
    </PlainPressable>
  )
}

/** In a card, the selection mark is centred where tasks have their checkbox, so that their titles don't move. */
const CHECKBOX_MARGIN = (size.check - SELECTION_CIRCLE.size) / 2

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: 12,
    gap: 4,
    borderRadius: 0,
    ...ringInside,
  },
  inCard: { gap: space.s3 + CHECKBOX_MARGIN },
  content: { flex: 1 },
  corner: {
    position: 'absolute',
    top: 2,
    right: 2,
    // A border that makes the mark visible on dark covers.
    padding: 2,
    borderRadius: radius.pill,
    pointerEvents: 'none',
  },
})
