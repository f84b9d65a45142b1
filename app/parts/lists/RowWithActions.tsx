import { ChecklistIcon } from '@fendles/design/glyphs/icons'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import {
  ListSelectionEntry,
  useListSelecting,
} from '@fendles/design/selection/listSelectionContext'
import { type ReactNode, useContext } from 'react'
import { type SwipeActions, SwipeRow } from './SwipeRow'

export type RowActions = SwipeActions & {
  /** For screen readers. */
  label: string
  menu(): HoldMenuAction[][]
}

type Props = { id: string; actions: RowActions; children: ReactNode }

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
    // Delete stays the last item.
    return [...groups.slice(0, -1), [select], ...groups.slice(-1)]
  }
  const rowWithMenu = (
    <HoldMenu label={label} actions={withSelect}>
      {children}
    </HoldMenu>
  )
  if (!swipes.atLeft && !swipes.atRight) return rowWithMenu
  return (
    <SwipeRow id={id} {...swipes}>
      {rowWithMenu}
    </SwipeRow>
  )
}
