import { type ReactNode, useRef, useState } from 'react'
import { type HostInstance, Platform, StyleSheet, View } from 'react-native'
import { haptic } from '../motion/haptics'
import { HeldRowContext } from '../motion/useRowMenuPress'
import type { HoldMenuAction, RowFrame } from './holdMenuActions'
import { OpenHoldMenu } from './OpenHoldMenu'
import { useContextMenu } from './useContextMenu'

type Props = {
  /** The name of the held row, for screen readers. */
  label: string
  /**
   * Called just before the menu opens. If it returns no actions, the menu stays closed. Null if the row has no menu: a
   * long press then counts as a tap.
   */
  actions: (() => HoldMenuAction[][]) | null
  /** The row has its own background, so the open menu doesn't draw one behind the row. */
  hasSurface?: boolean
  /** On phones, a long press opens the menu if the pressed control uses `useRowMenuPress`. */
  children: ReactNode
}

type Open = {
  frame: RowFrame
  actions: HoldMenuAction[][]
  /** On iPhones, setting this function removes the menu. It is called when the menu is gone. */
  onRemoved?(): void
}

/** A row with a context menu. It opens with a long press, the secondary mouse button or the keyboard's menu key. */
export function HoldMenu({ label, actions, hasSurface = false, children }: Props) {
  const row = useRef<HostInstance>(null)
  const [open, setOpen] = useState<Open | null>(null)

  const openMenu = () => {
    const offered = actions?.().filter((group) => group.length > 0) ?? []
    if (open !== null || offered.length === 0) return
    row.current?.measureInWindow((left, top, width, height) => {
      haptic('holdMenu')
      setOpen({ frame: { left, top, width, height }, actions: offered })
    })
  }
  const close = (then?: () => void) => {
    const gone = () => {
      setOpen(null)
      then?.()
    }
    // On iPhones, run the action only after the menu is gone. A system dialog that opens before that, such as the share
    // sheet, would disappear with the menu and leave an empty layer that blocks all touches.
    if (Platform.OS === 'ios') setOpen((menu) => menu && { ...menu, onRemoved: gone })
    else gone()
  }
  useContextMenu(row, { isOpen: open !== null, open: openMenu })
  return (
    <View ref={row}>
      {/* Hidden while the menu shows a copy of the row in front. */}
      <View style={open && !open.onRemoved && styles.away}>
        <HeldRowContext value={actions && openMenu}>{children}</HeldRowContext>
      </View>
      {open && (
        <OpenHoldMenu {...open} label={label} hasSurface={hasSurface} onClose={close}>
          {children}
        </OpenHoldMenu>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ away: { opacity: 0 } })
