import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { PeekRow } from './PeekRow'

type Props = {
  /** What a screen reader reads for the whole row. */
  label: string
  lead?: ReactNode
  children: ReactNode
  trailing?: ReactNode
  foot?: ReactNode
  menu?(): HoldMenuAction[][]
  onPress?(): void
  last?: boolean
  testID?: string
}

export function CardRow({ label, trailing, foot, menu = noMenu, last = false, ...row }: Props) {
  const { hairlineOnCard } = useTheme().color
  return (
    <PeekRow>
      <HoldMenu label={label} actions={menu}>
        <View style={styles.row}>
          <RowText {...row} label={label} hasMenu={menu !== noMenu} />
          {trailing && <View style={styles.trailing}>{trailing}</View>}
        </View>
        {foot}
      </HoldMenu>
      {!last && <RowSeparator color={hairlineOnCard} left={layout.cardPadding} right={0} />}
    </PeekRow>
  )
}

const noMenu = () => []

type TextProps = Pick<Props, 'label' | 'lead' | 'children' | 'onPress' | 'testID'> & {
  /** Without a menu, a long press does the same as a tap. */
  hasMenu: boolean
}

function RowText({ label, lead, children, onPress, testID, hasMenu }: TextProps) {
  const heldPress = useRowMenuPress()
  if (!onPress && !hasMenu) {
    return (
      <View testID={testID} style={styles.pressed}>
        {lead}
        <View style={styles.text}>{children}</View>
      </View>
    )
  }
  return (
    <PlainPressable
      {...(hasMenu && heldPress)}
      target="row"
      onPress={onPress}
      aria-label={label}
      testID={testID}
      style={styles.pressed}
    >
      {lead}
      <View style={styles.text}>{children}</View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  pressed: {
    flex: 1,
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: 2 },
  trailing: { paddingRight: layout.cardPadding },
})
