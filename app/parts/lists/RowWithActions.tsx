import { ChecklistIcon } from '@fendles/design/glyphs/icons'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import {
  ListSelectionEntry,
  useListSelecting,
} from '@fendles/design/selection/listSelectionContext'
import { type ReactNode, useContext } from 'react'
import { type SwipeActions, SwipeRow } from './SwipeRow'

/** What can be done to a row or tile without opening it. */
export type RowActions = SwipeActions & {
  /** Names it, for screen readers. */
  label: string
  /** Asked for when it is held. */
  menu(): HoldMenuAction[][]
}

type Props = { id: string; actions: RowActions; children: ReactNode }

/** Gives a row its held menu and what lies behind its edges. While rows are picked, it has neither. */
export function RowWithActions({ id, actions, children }: Props) {
  const selection = useContext(ListSelectionEntry)
  if (useListSelecting()) return children
  const { label, menu, ...swipes } = actions
  const withSelect = () => {
    const groups = menu()
    if (!selection?.canBeginWith(id)) return groups
    const select = {
      label: 'Select',
      glyph: ChecklistIcon,
      onPress: () => selection.beginWith(id),
    }
    // Deleting stays the last.
    return [...groups.slice(0, -1), [select], ...groups.slice(-1)]
  }
  const held = (
    <HoldMenu label={label} actions={withSelect}>
      {children}
    </HoldMenu>
  )
  if (!swipes.atLeft && !swipes.atRight) return held
  return (
    <SwipeRow id={id} {...swipes}>
      {held}
    </SwipeRow>
  )
}
