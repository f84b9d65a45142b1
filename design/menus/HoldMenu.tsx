import { type ReactNode, useRef, useState } from 'react'
import { type HostInstance, Platform, StyleSheet, View } from 'react-native'
import { haptic } from '../motion/haptics'
import { HeldRowContext } from '../motion/useHeldPress'
import type { HeldFrame, HoldMenuAction } from './holdMenuActions'
import { OpenHoldMenu } from './OpenHoldMenu'
import { useContextMenu } from './useContextMenu'

type Props = {
  /** What is held, for screen readers. */
  label: string
  /** Asked for when the menu opens, in groups. Without any, holding does nothing. */
  actions(): HoldMenuAction[][]
  /** It has a surface of its own, and needs none to come to the front. */
  hasSurface?: boolean
  /** Controls inside open the menu with `useHeldPress`. */
  children: ReactNode
}

type Open = {
  frame: HeldFrame
  actions: HoldMenuAction[][]
  /** The menu is being taken away, and calls this when it has gone. */
  whenAway?(): void
}

/** The menu of a row: one holds it, or asks for it with the mouse or the keyboard. */
export function HoldMenu({ label, actions, hasSurface = false, children }: Props) {
  const row = useRef<HostInstance>(null)
  const [open, setOpen] = useState<Open | null>(null)

  const openMenu = () => {
    const offered = actions().filter((group) => group.length > 0)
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
    // What an iPhone shows in front of a menu, like its own share sheet, goes together with the menu,
    // whose empty layer then stays and takes all touches.
    if (Platform.OS === 'ios') setOpen((menu) => menu && { ...menu, whenAway: gone })
    else gone()
  }
  useContextMenu(row, { isOpen: open !== null, open: openMenu })
  return (
    <View ref={row}>
      {/* The row itself comes to the front with its menu. */}
      <View style={open && !open.whenAway && styles.away}>
        <HeldRowContext value={openMenu}>{children}</HeldRowContext>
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
